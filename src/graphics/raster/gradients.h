#pragma once

#include "graphics/bitmap.h"
#include "graphics/drawer.h"
#include "graphics/raster/rows.h"

#include <algorithm>
#include <array>

/// Colours from those of a first to those of a last pixel, in 256 steps.
class VoLinearGradient {
public:
    VoLinearGradient(int first, VoColor firstColor, int last, VoColor lastColor)
        : first_(first), firstColor_(firstColor), lastColor_(lastColor), length_(VoGetDistance(first, last)) {
    }

    VoColor ColorAt(int place) const {
        const std::uint64_t distance = VoGetDistance(first_, place);
        return VoMix(firstColor_, lastColor_, static_cast<std::uint8_t>(GetStep(distance)));
    }

private:
    std::uint64_t GetStep(std::uint64_t distance) const {
        if (distance == length_)
            return length_ == 0 ? 0 : 255;
        if (length_ > 0xffff)
            return 256 * distance / length_;
        return reciprocal_ * distance * length_ >> 24;
    }

    int first_;
    VoColor firstColor_;
    VoColor lastColor_;
    std::uint64_t length_;
    std::uint64_t reciprocal_ = length_ == 0 ? 0 : 0xffffffff / (length_ * length_);
};

/// Fills a rectangle, from the first colour at the top or left to the second at the bottom or right.
template <class Blend>
void VoFillGradient(VoBitmap& target, const VoRect& rectangle, VoColor first, VoColor second,
                    VoGradientDirection direction) {
    const VoRect visible = rectangle.Intersect(target.GetClipRect());
    if (visible.IsEmpty())
        return;
    if (direction != VoGradientDirection::kHorizontal) {
        const VoLinearGradient gradient(rectangle.top, first, rectangle.bottom, second);
        for (int y = visible.top; y <= visible.bottom; ++y) {
            const VoColor color = gradient.ColorAt(y);
            VoBlendRun<Blend>(target.GetRow(y).subspan(visible.left, visible.GetWidth()), color, color.alpha);
        }
        return;
    }
    // All rows are alike, so some columns at a time are computed once.
    const VoLinearGradient gradient(rectangle.left, first, rectangle.right, second);
    std::array<VoColor, 256> colors;
    for (int left = visible.left, width = 0; left <= visible.right; left += width) {
        width = std::min<int>(colors.size(), visible.right - left + 1);
        for (int i = 0; i < width; ++i)
            colors[i] = gradient.ColorAt(left + i);
        for (int y = visible.top; y <= visible.bottom; ++y)
            VoBlendRow<Blend>(target.GetRow(y).subspan(left, width), std::span(colors).first(width), 255);
    }
}

/// Fills columns one pixel wide, side by side from a corner on, each as a vertical gradient of its own. Row by row,
/// this takes a fraction of the time that single columns do.
template <class Blend>
void VoFillColumns(VoBitmap& target, VoPoint corner, std::span<const VoRange> columns, VoColor firstColor,
                   VoColor lastColor) {
    constexpr int kSteps = 256;
    std::array<VoColor, kSteps + 1> colors;
    for (int i = 0; i <= kSteps; ++i)
        colors[static_cast<std::size_t>(i)] =
            VoMix(firstColor, lastColor, static_cast<std::uint8_t>(std::min(i, kSteps - 1)));
    struct Column {
        std::int32_t top; ///< in sight
        std::uint32_t height;
        // Among the colours, in 65536ths: that at the top, and the way from row to row.
        std::uint32_t start;
        std::uint32_t step;
    };
    const VoRect clip = target.GetClipRect();
    const std::int64_t skipped = std::max<std::int64_t>(std::int64_t{clip.left} - corner.x, 0);
    const std::int64_t count =
        std::min<std::int64_t>(std::ssize(columns), std::int64_t{clip.right} - corner.x + 1) - skipped;
    if (count <= 0 || clip.IsEmpty())
        return;
    VoVector<Column> visible;
    VoRange rows = {clip.bottom, clip.top};
    for (const VoRange& column :
         columns.subspan(static_cast<std::size_t>(skipped), static_cast<std::size_t>(count))) {
        const std::int64_t first = std::int64_t{column.first} + corner.y,
                           last = std::int64_t{column.last} + corner.y;
        const int top = static_cast<int>(std::clamp<std::int64_t>(first, clip.top, clip.bottom));
        const int bottom = static_cast<int>(std::clamp<std::int64_t>(last, clip.top, clip.bottom));
        if (column.IsEmpty() || last < clip.top || first > clip.bottom) {
            visible.push_back({});
            continue;
        }
        constexpr std::int64_t kAll = std::int64_t{kSteps} << 16;
        const std::int64_t length = std::max<std::int64_t>(last - first, 1);
        visible.push_back({top, static_cast<std::uint32_t>(bottom - top + 1),
                           static_cast<std::uint32_t>(kAll * (top - first) / length),
                           static_cast<std::uint32_t>(kAll / length)});
        rows = {std::min(rows.first, top), std::max(rows.last, bottom)};
    }
    const auto left = static_cast<std::size_t>(corner.x + skipped);
    VoVector<VoColor> run(visible.size());
    for (int y = rows.first; y <= rows.last; ++y) {
        const std::span<VoColor> row = target.GetRow(y).subspan(left);
        for (std::size_t i = 0; i < visible.size(); ++i) {
            const std::size_t start = i;
            for (; i < visible.size(); ++i) {
                const Column& column = visible[i];
                const std::uint32_t depth =
                    static_cast<std::uint32_t>(y) - static_cast<std::uint32_t>(column.top);
                if (depth >= column.height)
                    break;
                run[i] = colors[(column.start + depth * column.step) >> 16];
            }
            if (i > start)
                VoBlendRow<Blend>(row.subspan(start, i - start), std::span(run).subspan(start, i - start),
                                  255);
        }
    }
}
