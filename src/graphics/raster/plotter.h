#pragma once

#include "graphics/bitmap.h"
#include "graphics/raster/rows.h"

/// Draws pixels of one color on a bitmap. The functions that draw shapes only pass the positions and
/// coverages of pixels to the plotter. The plotter handles the bitmap, the clip rectangle and the blend mode.
template <class Blend>
class VoPlotter {
public:
    VoPlotter(VoBitmap& target, VoColor color)
        : pixels_(target.GetRow(0).data()), width_(static_cast<std::size_t>(target.GetWidth())),
          color_(color) {
        if (!target.GetClipRect().IsEmpty())
            clipRect_ = target.GetClipRect();
    }

    /// Returns the clip rectangle, so that shapes can skip the pixels outside it.
    const VoRect& GetClipRect() const { return clipRect_; }

    void Plot(std::int64_t x, std::int64_t y, std::uint8_t coverage) {
        if (x < clipRect_.left || x > clipRect_.right || y < clipRect_.top || y > clipRect_.bottom)
            return;
        VoColor& pixel = *GetPixel(x, y);
        pixel = Blend::Apply(color_, VoScaleAlpha(color_.alpha, coverage), pixel);
    }

    /// Draws the pixels of a row from `first` to `last` (inclusive) with full coverage.
    void PlotRun(std::int64_t first, std::int64_t last, std::int64_t y) {
        first = std::max<std::int64_t>(first, clipRect_.left);
        last = std::min<std::int64_t>(last, clipRect_.right);
        if (first > last || y < clipRect_.top || y > clipRect_.bottom)
            return;
        VoBlendColor<Blend>({GetPixel(first, y), static_cast<std::size_t>(last - first + 1)}, color_,
                            color_.alpha);
    }

    /// Draws all pixels of a rectangle with full coverage.
    void PlotRectangle(const VoRect& rectangle) {
        const VoRect visible = rectangle.Intersect(clipRect_);
        if (!visible.IsEmpty())
            VoBlendColorRows<Blend>(
                {GetPixel(visible.left, visible.top), static_cast<std::size_t>(visible.GetWidth())},
                visible.GetHeight(), width_, color_, color_.alpha);
    }

    /// Draws pixels of a row with the coverages of a mask. All drawn pixels must be inside the clip
    /// rectangle.
    void PlotMask(std::int64_t x, std::int64_t y, std::span<const VoAlphaMask::Pixel> mask) {
        VoBlendMask<Blend>({GetPixel(x, y), mask.size()}, mask, color_);
    }

private:
    VoColor* GetPixel(std::int64_t x, std::int64_t y) const {
        return pixels_ + static_cast<std::size_t>(y) * width_ + static_cast<std::size_t>(x);
    }

    // These members are copied from the bitmap. Reading them from the bitmap again after drawing may stall
    // until the drawn pixels are written to memory.
    VoColor* const pixels_;
    const std::size_t width_;
    /// An empty clip rectangle is stored as `VoRect()`. Otherwise it could have no columns but many rows, and
    /// shapes would loop over them.
    VoRect clipRect_;
    const VoColor color_;
};
