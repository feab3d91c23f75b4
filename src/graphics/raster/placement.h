#pragma once

#include "graphics/geometry.h"

/// Where a picture that is drawn at its own size lands.
struct VoPlacement {
    std::int64_t x = 0; ///< column and row of the target in which the picture's first pixel lies
    std::int64_t y = 0;
    VoRect visible; ///< what is drawn of the picture

    /// `origin` is the picture's pixel in the destination's top left corner. It may lie outside the picture.
    VoPlacement(const VoRect& destination, VoPoint origin, int width, int height, const VoRect& clip)
        : x(static_cast<std::int64_t>(destination.left) - origin.x),
          y(static_cast<std::int64_t>(destination.top) - origin.y) {
        const VoRect target = destination.Intersect(clip);
        const auto limit = [](std::int64_t value, int low, int high) {
            return static_cast<std::int32_t>(std::clamp<std::int64_t>(value, low, high));
        };
        visible = {limit(target.left - x, 0, width), limit(target.top - y, 0, height),
                   limit(target.right - x, -1, width - 1), limit(target.bottom - y, -1, height - 1)};
    }
};
