#pragma once

#include "graphics/bitmap.h"
#include "graphics/raster/rows.h"

#include <array>

/// Maps the columns or the rows of a target to positions in a source bitmap.
struct VoAxisMapping {
    /// The first and the last pixel of the target that show a part of the source.
    std::int64_t firstVisible = 0;
    std::int64_t lastVisible = -1;
    std::int64_t origin = 0; ///< the target pixel that shows `sourceStart`
    int sourceStart = 0;
    float sourceStep = 0; ///< source pixels per target pixel
    int period = 0;       ///< pixels after which the source is repeated; 0 if it isn't

    float GetSourcePosition(std::int64_t pixel) const {
        const std::int64_t distance = pixel - origin;
        if (period != 0)
            return static_cast<float>(sourceStart + distance % period);
        // Multiplies, because adding the step for each pixel would accumulate rounding errors.
        return static_cast<float>(sourceStart + static_cast<double>(distance) * sourceStep);
    }
};

/// Returns a mapping that stretches a range of the source to a range of the target, so that their first and
/// last pixels coincide. Positions outside the source aren't shown. `size` is the width or height of the
/// source.
inline VoAxisMapping VoMapStretchedAxis(VoRange target, VoRange source, int size) {
    VoAxisMapping axis;
    if (size < 1 || target.IsEmpty() || source.IsEmpty() || source.first >= size || source.last < 0)
        return axis;
    if (target.first != target.last)
        axis.sourceStep = static_cast<float>(VoGetDistance(source.first, source.last)) /
                          static_cast<float>(VoGetDistance(target.first, target.last));
    const float targetPixelsPerSource = axis.sourceStep == 0 ? 0 : 1 / axis.sourceStep;

    axis.sourceStart = std::max(source.first, 0);
    axis.origin = target.first;
    if (source.first < 0)
        axis.origin -= static_cast<std::int64_t>(source.first * targetPixelsPerSource);
    axis.firstVisible = axis.origin;
    axis.lastVisible = target.last;
    if (source.last >= size)
        axis.lastVisible =
            axis.origin + static_cast<std::int64_t>((size - 1 - axis.sourceStart) * targetPixelsPerSource);
    return axis;
}

/// Returns a mapping that repeats a range of the source without scaling, beginning at the first pixel of the
/// target range. `size` is the width or height of the source.
inline VoAxisMapping VoMapRepeatedAxis(VoRange target, VoRange source, int size) {
    VoAxisMapping axis;
    const VoRange part = {std::max(source.first, 0), std::min(source.last, size - 1)};
    if (target.IsEmpty() || part.IsEmpty())
        return axis;
    axis.sourceStart = part.first;
    axis.period = part.last - part.first + 1;
    axis.origin = axis.firstVisible = target.first;
    axis.lastVisible = target.last;
    return axis;
}

/// A position between two neighboring pixels of the source: the index of the first pixel and the weight of
/// the second one. Positions outside the source are clamped to its edges.
struct VoSamplePosition {
    int index = 0;
    std::uint8_t weight = 0;

    VoSamplePosition() = default;
    VoSamplePosition(float position, int size) {
        const double inside = std::min(std::max<double>(0, position), size - 1.0); // NaN becomes 0
        index = std::min(static_cast<int>(inside), std::max(size - 2, 0));
        weight = static_cast<std::uint8_t>((inside - index) * 255);
    }
};

/// A group of target columns. The colors of each column are mixed from two neighboring columns of the source.
/// Successive rows of the target often need the same two rows of the source, so these two are cached.
class VoSampledColumns {
public:
    static constexpr std::size_t kMaxCount = 128;

    /// Samples `count` columns of the target, beginning with `first`.
    VoSampledColumns(const VoBitmap& source, const VoAxisMapping& axis, std::int64_t first,
                     std::size_t count);

    /// Calculates the colors of all columns for a vertical position in the source. Each color is mixed from
    /// four pixels.
    void SampleRow(VoSamplePosition row, std::span<VoColor> colors);

private:
    struct Row {
        int y = -1;
        std::array<VoColor, kMaxCount> colors;
    };

    const Row& GetRow(int y);

    const VoBitmap& source_;
    std::size_t count_;
    std::array<int, kMaxCount> leftColumns_;
    std::array<std::uint32_t, kMaxCount> weights_;
    /// The pixels to the left and to the right of each sampled position.
    std::array<VoColor, kMaxCount> leftColors_;
    std::array<VoColor, kMaxCount> rightColors_;
    std::array<Row, 2> cachedRows_; ///< the latest even row and the latest odd row
};

/// Draws a bitmap whose columns and rows are stretched or repeated.
template <class Blend>
void VoDrawStretched(VoBitmap& target, const VoBitmap& source, const VoAxisMapping& columns,
                     const VoAxisMapping& rows, std::uint8_t opacity) {
    const VoRect& clip = target.GetClipRect();
    const auto right = std::min<std::int64_t>(columns.lastVisible, clip.right);
    const auto bottom = std::min<std::int64_t>(rows.lastVisible, clip.bottom);
    std::array<VoColor, VoSampledColumns::kMaxCount> buffer;
    std::size_t count = 0;
    for (auto left = std::max<std::int64_t>(columns.firstVisible, clip.left); left <= right; left += count) {
        count = std::min<std::size_t>(buffer.size(), right - left + 1);
        const std::span<VoColor> colors = std::span(buffer).first(count);
        VoSampledColumns sampled(source, columns, left, count);
        for (auto y = std::max<std::int64_t>(rows.firstVisible, clip.top); y <= bottom; ++y) {
            sampled.SampleRow(VoSamplePosition(rows.GetSourcePosition(y), source.GetHeight()), colors);
            VoBlendRow<Blend>(target.GetRow(y).subspan(left, count), colors, opacity);
        }
    }
}
