#include "gui/editors/simple_graphs.h"

#include "graphics/blend_mode.h"
#include "graphics/scoped_clip_rect.h"
#include "gui/editors/graph_editor.h"

void VoDrawMarkerLines(const VoGraphEditor& editor, VoDrawer& drawer, std::span<const double> positions,
                       VoColor color) {
    const VoGraphAxis axis = editor.GetAxis(VoAxis::kHorizontal);
    const VoRect& area = editor.GetGraphArea();
    const VoColor line = color.Faded(100);
    for (const double position : positions) {
        if (!axis.Shows(position))
            continue;
        const double x = axis.ToPixel(position);
        drawer.MoveToPrecise({x, static_cast<double>(area.top)});
        drawer.LineToPrecise({x, static_cast<double>(area.bottom)}, line, VoBlendMode::kAlphablend);
    }
}

void VoVerticalLineGraph::Draw(const VoGraphEditor& editor, VoDrawer& drawer) const {
    VoDrawMarkerLines(editor, drawer, positions_, GetColor(drawer));
}

void VoBarGraph::Draw(const VoGraphEditor& editor, VoDrawer& drawer) const {
    constexpr double kThinnest = 4;
    const VoRect& area = editor.GetGraphArea();
    const auto count = static_cast<double>(values_.size());
    const VoSpan& visible = editor.GetVisible(VoAxis::kHorizontal);
    const double width = area.GetWidth() / visible.GetExtent() / count;
    if (values_.empty() || width < kThinnest)
        return;
    // Distances from the left and from the bottom. Both the first and the last pixel belong to the range.
    const VoGraphAxis x(visible, 0, area.GetWidth());
    const VoGraphAxis y(range_.GetPart(editor.GetVisible(VoAxis::kVertical)), 0, area.GetHeight());
    const VoScopedClipRect clip(drawer, area, true);
    const VoColor bar = GetColor(drawer);
    const int base = area.bottom - y.ToWholePixel(base_);
    for (std::size_t i = 0; i < values_.size(); ++i) {
        const double place = static_cast<double>(i);
        const int top = area.bottom - y.ToWholePixel(values_[i]);
        const std::uint8_t share = i % 2 == 0 ? 100 : 80;
        drawer.FillRectangle({area.left + x.ToWholePixel(place / count), std::min(base, top),
                              area.left + x.ToWholePixel((place + 1) / count) - 1, std::max(base, top)},
                             bar.Faded(share), VoBlendMode::kAlphablend);
    }
}
