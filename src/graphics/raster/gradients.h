#pragma once

#include "graphics/bitmap.h"
#include "graphics/drawer.h"
#include "graphics/raster/rows.h"

#include <algorithm>
#include <array>

/// A linear gradient between two pixels, in 256 steps.
class VoLinearGradient {
public:
    VoLinearGradient(int first, VoColor firstColor, int last, VoColor lastColor)
        : first_(first), firstColor_(firstColor), lastColor_(lastColor), length_(VoGetDistance(first, last)) {
    }

    VoColor ColorAt(int position) const {
        const std::uint64_t distance = VoGetDistance(first_, position);
        return VoMix(firstColor_, lastColor_, static_cast<std::uint8_t>(GetWeight(distance)));
    }

private:
    std::uint64_t GetWeight(std::uint64_t distance) const {
        if (distance == length_)
            return length_ == 0 ? 0 : 255;
        if (length_ > 0xffff)
            return 256 * distance / length_;
        // The truncated reciprocal makes some weights smaller than a division would. Don't replace it:
        // that would change the pixels of existing drawings.
        return reciprocal_ * distance * length_ >> 24;
    }

    int first_;
    VoColor firstColor_;
    VoColor lastColor_;
    std::uint64_t length_;
    std::uint64_t reciprocal_ = length_ == 0 ? 0 : 0xffffffff / (length_ * length_);
};

/// Fills a rectangle with a gradient from `firstColor` at the top or left to `secondColor` at the bottom or
/// right.
template <class Blend>
void VoFillGradient(VoBitmap& target, const VoRect& rectangle, VoColor firstColor, VoColor secondColor,
                    VoGradientDirection direction) {
    const VoRect visible = rectangle.Intersect(target.GetClipRect());
    if (visible.IsEmpty())
        return;
    if (direction != VoGradientDirection::kHorizontal) {
        const VoLinearGradient gradient(rectangle.top, firstColor, rectangle.bottom, secondColor);
        for (int y = visible.top; y <= visible.bottom; ++y) {
            const VoColor color = gradient.ColorAt(y);
            VoBlendColor<Blend>(target.GetRow(y).subspan(visible.left, visible.GetWidth()), color,
                                color.alpha);
        }
        return;
    }
    // All rows have the same colors. So the colors of up to 256 columns are calculated once and drawn in each
    // row.
    const VoLinearGradient gradient(rectangle.left, firstColor, rectangle.right, secondColor);
    std::array<VoColor, 256> colors;
    for (int left = visible.left, width = 0; left <= visible.right; left += width) {
        width = std::min<int>(colors.size(), visible.right - left + 1);
        for (int i = 0; i < width; ++i)
            colors[i] = gradient.ColorAt(left + i);
        for (int y = visible.top; y <= visible.bottom; ++y)
            VoBlendRow<Blend>(target.GetRow(y).subspan(left, width), std::span(colors).first(width), 255);
    }
}
