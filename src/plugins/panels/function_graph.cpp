/*
 * Samples a function once per pixel column of the visible area and draws the result as a line over
 * an optional fill. Each repaint makes one batch of x values, passes it to ComputeValues, and then
 * converts the y values to pixel positions in the same buffer.
 */
#include "plugins/panels/function_graph.h"

#include "graphics/scoped_clip_rect.h"
#include "gui/editors/curve_painting.h"
#include "gui/editors/graph_editor.h"

#include <algorithm>
#include <cmath>

void VoFunctionGraph::Draw(const VoGraphEditor& editor, VoDrawer& drawer) const {
    const VoScopedClipRect clip(drawer, editor.GetGraphArea(), true);
    const VoRect area = drawer.GetClipRect();
    if (area.GetWidth() < 1 || area.GetHeight() < 1)
        return;
    const VoGraphAxis horizontalAxis = editor.GetAxis(VoAxis::kHorizontal, rangeX_);
    const VoGraphAxis verticalAxis = editor.GetAxis(VoAxis::kVertical, rangeY_);
    // Start one column before the painted area, so that the line connects to the part that isn't repainted.
    VoVector<double> xValues(static_cast<std::size_t>(area.GetWidth()) + 1);
    VoVector<double> yValues(xValues.size());
    for (std::size_t i = 0; i < xValues.size(); ++i)
        xValues[i] = std::clamp(horizontalAxis.ToValue(area.left - 1 + static_cast<int>(i)), rangeX_.first,
                                rangeX_.last);
    ComputeValues(xValues, yValues);

    // From here on yValues holds pixels. NaN needs its own branch, because std::clamp would pass
    // it through unchanged.
    std::ranges::transform(yValues, yValues.begin(), [&](double value) {
        return verticalAxis.ToPixel(std::isnan(value) ? baseline_
                                                      : std::clamp(value, rangeY_.first, rangeY_.last));
    });
    const VoColor line = GetColor(drawer);
    // Entry 0 belongs to the column area.left - 1, so the fill skips it to start at area.left.
    if (isFilled)
        VoFillCurve(drawer, area.left, std::span(yValues).subspan(1), verticalAxis.ToPixel(baseline_), line);
    VoDrawCurve(drawer, area.left - 1, yValues, {}, line);
}
