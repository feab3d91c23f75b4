#pragma once

#include "graphics/bitmap.h"
#include "graphics/raster/rows.h"

/// How the columns or the rows of a picture fall on those of a target.
struct VoImageAxis {
    std::int64_t first = 0; ///< target pixels that show something
    std::int64_t last = -1;
    std::int64_t origin = 0; ///< target pixel that shows the place `start` of the picture
    int start = 0;
    float step = 0; ///< from one target pixel to the next
    int period = 0; ///< after how many pixels the picture repeats; 0 for never

    float GetPlace(std::int64_t pixel) const {
        const std::int64_t distance = pixel - origin;
        if (period != 0)
            return static_cast<float>(start + distance % period);
        return static_cast<float>(start + static_cast<double>(distance) * step); // a sum of steps would drift
    }
};

/// The first and the last pixels of both ranges meet. Places outside the picture aren't shown.
inline VoImageAxis VoStretchAxis(VoRange target, VoRange source, int size) {
    VoImageAxis axis;
    if (target.IsEmpty() || source.IsEmpty() || source.first >= size || source.last < 0)
        return axis;
    if (target.first != target.last)
        axis.step = static_cast<float>(VoGetDistance(source.first, source.last)) /
                    static_cast<float>(VoGetDistance(target.first, target.last));
    const float pixelsPerPlace = axis.step == 0 ? 0 : 1 / axis.step;

    axis.start = std::max(source.first, 0);
    axis.origin = target.first;
    if (source.first < 0)
        axis.origin -= static_cast<std::int64_t>(source.first * pixelsPerPlace);
    axis.first = axis.origin;
    axis.last = target.last;
    if (source.last >= size)
        axis.last = axis.origin + static_cast<std::int64_t>((size - 1 - axis.start) * pixelsPerPlace);
    return axis;
}

/// The picture keeps its size and is repeated from the target's first pixel on.
inline VoImageAxis VoRepeatAxis(VoRange target, VoRange source, int size) {
    VoImageAxis axis;
    const VoRange part = {std::max(source.first, 0), std::min(source.last, size - 1)};
    if (target.IsEmpty() || part.IsEmpty())
        return axis;
    axis.start = part.first;
    axis.period = part.last - part.first + 1;
    axis.origin = axis.first = target.first;
    axis.last = target.last;
    return axis;
}

/// A place between two neighbouring pixels: the first one, and the share of the second.
struct VoSample {
    int index;
    std::uint8_t weight;

    VoSample(float place, int size)
        : index(std::clamp(static_cast<int>(place), 0, std::max(size - 2, 0))),
          weight(static_cast<std::uint8_t>((static_cast<double>(place) - index) * 255)) {}
};

/// The colour at a place of a picture, mixed from its four neighbours.
inline VoColor VoSampleBilinear(const VoBitmap& source, VoSample x, VoSample y) {
    const auto mixRow = [&](int row) {
        const VoColor color = source.GetPixel(x.index, row);
        return source.GetWidth() == 1 ? color : VoMix(color, source.GetPixel(x.index + 1, row), x.weight);
    };
    const VoColor upper = mixRow(y.index);
    return VoMix(upper, source.GetHeight() == 1 ? upper : mixRow(y.index + 1), y.weight);
}

/// Draws a picture as its columns and rows fall on the target.
template <class Blend>
void VoDrawStretched(VoBitmap& target, const VoBitmap& source, const VoImageAxis& columns,
                     const VoImageAxis& rows, std::uint8_t opacity) {
    const VoRect& clip = target.GetClipRect();
    const auto right = std::min<std::int64_t>(columns.last, clip.right);
    const auto bottom = std::min<std::int64_t>(rows.last, clip.bottom);
    for (auto y = std::max<std::int64_t>(rows.first, clip.top); y <= bottom; ++y) {
        const VoSample row(rows.GetPlace(y), source.GetHeight());
        for (auto x = std::max<std::int64_t>(columns.first, clip.left); x <= right; ++x) {
            const VoColor color =
                VoSampleBilinear(source, VoSample(columns.GetPlace(x), source.GetWidth()), row);
            VoColor& pixel = target.GetRow(y)[x];
            pixel = Blend::Apply(color, VoScaleAlpha(color.alpha, opacity), pixel);
        }
    }
}
