#pragma once

#include "graphics/geometry.h"

/// The position of a bitmap or mask that is drawn without scaling.
struct VoPlacement {
    /// The position of the source's top left pixel in the target. It may be outside the target.
    std::int64_t x = 0;
    std::int64_t y = 0;
    VoRect visible; ///< the part of the source that is drawn

    /// `origin` is the source pixel that belongs in the top left corner of the destination. It may be outside
    /// the source.
    VoPlacement(const VoRect& destination, VoPoint origin, int width, int height, const VoRect& clip)
        : x(static_cast<std::int64_t>(destination.left) - origin.x),
          y(static_cast<std::int64_t>(destination.top) - origin.y) {
        const VoRect target = destination.Intersect(clip);
        const auto clampCoordinate = [](std::int64_t value, int low, int high) {
            return static_cast<std::int32_t>(std::clamp<std::int64_t>(value, low, high));
        };
        visible = {clampCoordinate(target.left - x, 0, width), clampCoordinate(target.top - y, 0, height),
                   clampCoordinate(target.right - x, -1, width - 1),
                   clampCoordinate(target.bottom - y, -1, height - 1)};
    }
};
