/*
 * Draws vertical marker lines, and bars that reach from a baseline to their values. The line graph
 * passes its positions and color on to VoDrawMarkerLines, which other code can also call directly.
 * Each call reads the graph area and the visible range from the editor, so the graphs hold no
 * state about scrolling or zooming.
 */
#include "gui/editors/simple_graphs.h"

#include "graphics/blend_mode.h"
#include "graphics/scoped_clip_rect.h"
#include "gui/editors/graph_editor.h"

void VoDrawMarkerLines(const VoGraphEditor& editor, VoDrawer& drawer, std::span<const double> positions,
                       VoColor color) {
    const VoGraphAxis axis = editor.GetAxis(VoAxis::kHorizontal);
    const VoRect& area = editor.GetGraphArea();
    const VoColor lineColor = color.WithScaledAlpha(100);
    for (const double position : positions) {
        if (!axis.IsVisible(position))
            continue;
        const double x = axis.ToPixel(position);
        drawer.MoveToPrecise({x, static_cast<double>(area.top)});
        drawer.LineToPrecise({x, static_cast<double>(area.bottom)}, lineColor, VoBlendMode::kAlphablend);
    }
}

void VoVerticalLineGraph::Draw(const VoGraphEditor& editor, VoDrawer& drawer) const {
    VoDrawMarkerLines(editor, drawer, positions_, GetColor(drawer));
}

void VoBarGraph::Draw(const VoGraphEditor& editor, VoDrawer& drawer) const {
    constexpr double kMinBarWidth = 4;
    const VoRect& area = editor.GetGraphArea();
    const auto count = static_cast<double>(values_.size());
    const VoValueRange& viewRange = editor.GetViewRange(VoAxis::kHorizontal);
    // If 600 pixels show half of the axis, the whole axis is 1200 pixels long. 100 bars are then
    // 12 pixels wide, while 400 bars would get 3 pixels each and are not drawn.
    const double width = area.GetWidth() / viewRange.GetExtent() / count;
    if (values_.empty() || width < kMinBarWidth)
        return;
    // These axes convert values to distances in pixels from the left and the bottom edge of the area. The
    // horizontal axis ends one pixel to the right of the area, because each bar ends one pixel before the
    // start of the next bar.
    const VoGraphAxis x(viewRange, 0, area.GetWidth());
    const VoGraphAxis y(range_.GetSubrange(editor.GetViewRange(VoAxis::kVertical)), 0, area.GetHeight());
    const VoScopedClipRect clip(drawer, area, true);
    const VoColor barColor = GetColor(drawer);
    // Rows count downwards but y counts upwards, hence the subtraction. A value below the baseline
    // gives a larger row than the baseline, so the rectangle needs the minimum and maximum below.
    const int baselineRow = area.bottom - y.ToIntegerPixel(baseline_);
    for (std::size_t i = 0; i < values_.size(); ++i) {
        const double index = static_cast<double>(i);
        const int top = area.bottom - y.ToIntegerPixel(values_[i]);
        // Neighboring bars touch, and the alternating opacity keeps them distinguishable.
        const std::uint8_t opacity = i % 2 == 0 ? 100 : 80;
        drawer.FillRectangle({area.left + x.ToIntegerPixel(index / count), std::min(baselineRow, top),
                              area.left + x.ToIntegerPixel((index + 1) / count) - 1,
                              std::max(baselineRow, top)},
                             barColor.WithScaledAlpha(opacity), VoBlendMode::kAlphablend);
    }
}
