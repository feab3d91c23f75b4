#pragma once

#include "graphics/alpha_mask.h"
#include "graphics/raster/placement.h"

/// Draws a color through a mask. `origin` is the pixel of the mask that belongs in the top left corner of the
/// destination.
template <class Plotter>
void VoDrawMask(const VoRect& destination, const VoAlphaMask& mask, VoPoint origin, Plotter& plotter) {
    const VoPlacement placement(destination, origin, mask.GetWidth(), mask.GetHeight(),
                                plotter.GetClipRect());
    const VoRect& part = placement.visible;
    if (part.IsEmpty())
        return;
    for (int x = part.left, count = 0; x <= part.right; x += count) {
        count = std::min(static_cast<int>(mask.GetRowPixelsFrom(x, part.top).size()), part.right - x + 1);
        for (int y = part.top; y <= part.bottom; ++y)
            plotter.PlotMask(placement.x + x, placement.y + y, mask.GetRowPixelsFrom(x, y).first(count));
    }
}
