#pragma once

#include "graphics/alpha_mask.h"
#include "graphics/raster/placement.h"

/// Draws through a mask whose pixel `origin` lies in the destination's top left corner.
template <class Plotter>
void VoDrawMask(const VoRect& destination, const VoAlphaMask& mask, VoPoint origin, Plotter& plotter) {
    const VoPlacement placement(destination, origin, mask.GetWidth(), mask.GetHeight(), plotter.GetClip());
    const VoRect& part = placement.visible;
    const auto plotRun = [&](int row, int first, int last) {
        for (int column = std::max(first, part.left); column <= std::min(last, part.right); ++column)
            plotter.Plot(placement.x + column, placement.y + row, mask.GetValue(column, row));
    };
    if (const auto& runs = mask.GetRuns()) {
        for (const VoAlphaMaskRun& run : *runs)
            if (part.top <= run.row && run.row <= part.bottom)
                plotRun(run.row, run.first, run.last);
    } else {
        for (int row = part.top; row <= part.bottom; ++row)
            plotRun(row, part.left, part.right);
    }
}
