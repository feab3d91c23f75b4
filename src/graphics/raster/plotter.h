#pragma once

#include "graphics/bitmap.h"
#include "graphics/raster/rows.h"

/// Draws one colour into a bitmap. It is all that shapes know of bitmaps and blend modes: they name pixels
/// and how much of each they cover, and leave the rest to the plotter.
template <class Blend>
class VoPlotter {
public:
    VoPlotter(VoBitmap& target, VoColor color) : target_(target), color_(color) {
        if (!target.GetClipRect().IsEmpty())
            clip_ = target.GetClipRect();
    }

    /// What lies outside needn't be named.
    const VoRect& GetClip() const { return clip_; }

    void Plot(std::int64_t x, std::int64_t y, std::uint8_t coverage) {
        if (x < clip_.left || x > clip_.right || y < clip_.top || y > clip_.bottom)
            return;
        VoColor& pixel = target_.GetRow(static_cast<int>(y))[static_cast<std::size_t>(x)];
        pixel = Blend::Apply(color_, VoScaleAlpha(color_.alpha, coverage), pixel);
    }

    /// Covers the pixels of a row from `first` to `last` in full.
    void PlotRun(std::int64_t first, std::int64_t last, std::int64_t y) {
        first = std::max<std::int64_t>(first, clip_.left);
        last = std::min<std::int64_t>(last, clip_.right);
        if (first > last || y < clip_.top || y > clip_.bottom)
            return;
        const auto row = target_.GetRow(static_cast<int>(y));
        VoBlendRun<Blend>(
            row.subspan(static_cast<std::size_t>(first), static_cast<std::size_t>(last - first + 1)), color_,
            color_.alpha);
    }

    /// Covers pixels of a row as those of a mask say. All lie within the clip rectangle.
    void PlotMask(std::int64_t x, std::int64_t y, std::span<const VoAlphaMask::Pixel> mask) {
        const auto row = target_.GetRow(static_cast<int>(y));
        VoBlendMask<Blend>(row.subspan(static_cast<std::size_t>(x), mask.size()), mask, color_);
    }

private:
    VoBitmap& target_;
    VoRect clip_; ///< empty ones are all alike, so that none of them looks large
    const VoColor color_;
};
