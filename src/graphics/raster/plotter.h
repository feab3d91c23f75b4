#pragma once

#include "graphics/bitmap.h"
#include "graphics/raster/rows.h"

/// Draws one colour into a bitmap. It is all that shapes know of bitmaps and blend modes: they name pixels
/// and how much of each they cover, and leave the rest to the plotter.
template <class Blend>
class VoPlotter {
public:
    VoPlotter(VoBitmap& target, VoColor color)
        : pixels_(target.GetRow(0).data()), width_(static_cast<std::size_t>(target.GetWidth())),
          color_(color) {
        if (!target.GetClipRect().IsEmpty())
            clip_ = target.GetClipRect();
    }

    /// What lies outside needn't be named.
    const VoRect& GetClip() const { return clip_; }

    void Plot(std::int64_t x, std::int64_t y, std::uint8_t coverage) {
        if (x < clip_.left || x > clip_.right || y < clip_.top || y > clip_.bottom)
            return;
        VoColor& pixel = *GetPixel(x, y);
        pixel = Blend::Apply(color_, VoScaleAlpha(color_.alpha, coverage), pixel);
    }

    /// Covers the pixels of a row from `first` to `last` in full.
    void PlotRun(std::int64_t first, std::int64_t last, std::int64_t y) {
        first = std::max<std::int64_t>(first, clip_.left);
        last = std::min<std::int64_t>(last, clip_.right);
        if (first > last || y < clip_.top || y > clip_.bottom)
            return;
        VoBlendRun<Blend>({GetPixel(first, y), static_cast<std::size_t>(last - first + 1)}, color_,
                          color_.alpha);
    }

    /// Covers the pixels of a rectangle in full, of an empty one none.
    void PlotRectangle(const VoRect& rectangle) {
        const VoRect visible = rectangle.Intersect(clip_);
        if (!visible.IsEmpty())
            VoBlendRuns<Blend>(
                {GetPixel(visible.left, visible.top), static_cast<std::size_t>(visible.GetWidth())},
                visible.GetHeight(), width_, color_, color_.alpha);
    }

    /// Covers pixels of a row as those of a mask say. All lie within the clip rectangle.
    void PlotMask(std::int64_t x, std::int64_t y, std::span<const VoAlphaMask::Pixel> mask) {
        VoBlendMask<Blend>({GetPixel(x, y), mask.size()}, mask, color_);
    }

private:
    VoColor* GetPixel(std::int64_t x, std::int64_t y) const {
        return pixels_ + static_cast<std::size_t>(y) * width_ + static_cast<std::size_t>(x);
    }

    // Copied, since what is read from the bitmap after pixels were written may have to wait for them.
    VoColor* const pixels_;
    const std::size_t width_;
    VoRect clip_; ///< empty ones are all alike, so that none of them looks large
    const VoColor color_;
};
