#include "plugins/editors/function_graph.h"

#include "graphics/scoped_clip_rect.h"
#include "gui/editors/graph_editor.h"

#include <algorithm>
#include <cmath>

namespace {

/// The brightest channel becomes darker by half the scale, and the others in proportion.
VoColor Darken(VoColor color) {
    const int brightest = std::max({color.red, color.green, color.blue, std::uint8_t{1}});
    for (std::uint8_t* channel : {&color.red, &color.green, &color.blue})
        *channel = static_cast<std::uint8_t>(*channel * std::max(brightest - 128, 0) / brightest);
    return color;
}

} // namespace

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

    const VoColor line = GetColor(drawer);
    const VoColor top = line.WithAlpha(VoScaleAlpha(line.alpha, 100));
    const VoColor bottom = Darken(top);
    const auto toRow = [&](double value) {
        return y.ToPixel(std::isnan(value) ? base_ : std::clamp(value, y_.first, y_.last));
    };
    const int base = static_cast<int>(std::lround(toRow(base_)));
    for (std::size_t i = 1; i < values.size(); ++i) {
        const int column = area.left - 1 + static_cast<int>(i);
        const int row = static_cast<int>(std::lround(toRow(values[i])));
        drawer.FillGradient({column, std::min(base, row), column, std::max(base, row)}, top, bottom,
                            VoGradientDirection::kVertical, VoBlendMode::kAlphablend);
    }
    drawer.MoveToPrecise({area.left - 1.0, toRow(values[0])});
    for (std::size_t i = 1; i < values.size(); ++i)
        drawer.LineToPrecise({area.left - 1.0 + static_cast<double>(i), toRow(values[i])}, line,
                             VoBlendMode::kAlphablend);
}
