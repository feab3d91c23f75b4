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
    const VoGraphAxis x = editor.GetAxis(VoAxis::kHorizontal, x_);
    const VoGraphAxis y = editor.GetAxis(VoAxis::kVertical, y_);
    // One column before the first, so that a part that is painted alone joins the rest.
    VoVector<double> places(static_cast<std::size_t>(area.GetWidth()) + 1);
    VoVector<double> values(places.size());
    for (std::size_t i = 0; i < places.size(); ++i)
        places[i] = std::clamp(x.ToValue(area.left - 1 + static_cast<int>(i)), x_.first, x_.last);
    Compute(places, values);

    std::ranges::transform(values, values.begin(), [&](double value) {
        return y.ToPixel(std::isnan(value) ? base_ : std::clamp(value, y_.first, y_.last));
    });
    const VoColor line = GetColor(drawer);
    if (isFilled)
        VoFillCurve(drawer, area.left, std::span(values).subspan(1), y.ToPixel(base_), line);
    VoDrawCurve(drawer, area.left - 1, values, {}, line);
}
