#pragma once

#include "graphics/bitmap.h"
#include "graphics/raster/rows.h"

#include <array>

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
    if (size < 1 || target.IsEmpty() || source.IsEmpty() || source.first >= size || source.last < 0)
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

/// A place between two neighbouring pixels: the first one, and the share of the second. A place beside the picture is
/// that of its nearest pixel.
struct VoSample {
    int index = 0;
    std::uint8_t weight = 0;

    VoSample() = default;
    VoSample(float place, int size) {
        const double inside = std::min(std::max<double>(0, place), size - 1.0); // 0 for what is no number
        index = std::min(static_cast<int>(inside), std::max(size - 2, 0));
        weight = static_cast<std::uint8_t>((inside - index) * 255);
    }
};

/// Some columns of a picture as they fall on a target, which mixes each from two neighbours. Rows that follow
/// each other on the target mostly need the same two of the picture, so these are kept.
class VoSampledColumns {
public:
    static constexpr std::size_t kCount = 128;

    /// The columns from `first` on of a picture's axis.
    VoSampledColumns(const VoBitmap& source, const VoImageAxis& axis, std::int64_t first, std::size_t count);

    /// The colours at a place of the rows, each mixed from its four neighbours.
    void Mix(VoSample row, std::span<VoColor> colors);

private:
    struct Row {
        int y = -1;
        std::array<VoColor, kCount> colors;
    };

    const Row& GetRow(int y);

    const VoBitmap& source_;
    std::size_t count_;
    std::array<int, kCount> columns_;
    std::array<std::uint32_t, kCount> weights_;
    std::array<VoColor, kCount> left_; ///< the neighbours that a row is mixed from
    std::array<VoColor, kCount> right_;
    std::array<Row, 2> rows_; ///< an even and an odd one
};

/// Draws a picture as its columns and rows fall on the target.
template <class Blend>
void VoDrawStretched(VoBitmap& target, const VoBitmap& source, const VoImageAxis& columns,
                     const VoImageAxis& rows, std::uint8_t opacity) {
    const VoRect& clip = target.GetClipRect();
    const auto right = std::min<std::int64_t>(columns.last, clip.right);
    const auto bottom = std::min<std::int64_t>(rows.last, clip.bottom);
    std::array<VoColor, VoSampledColumns::kCount> buffer;
    std::size_t count = 0;
    for (auto left = std::max<std::int64_t>(columns.first, clip.left); left <= right; left += count) {
        count = std::min<std::size_t>(buffer.size(), right - left + 1);
        const std::span<VoColor> colors = std::span(buffer).first(count);
        VoSampledColumns sampled(source, columns, left, count);
        for (auto y = std::max<std::int64_t>(rows.first, clip.top); y <= bottom; ++y) {
            sampled.Mix(VoSample(rows.GetPlace(y), source.GetHeight()), colors);
            VoBlendRow<Blend>(target.GetRow(y).subspan(left, count), colors, opacity);
        }
    }
}
