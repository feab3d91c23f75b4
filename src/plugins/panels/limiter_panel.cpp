/*
 * Draws a limiter's transfer curve and a marker for the input level in one graph editor. Neither
 * graph stores values: both ask the plug-in again whenever they are painted, and the editor is the
 * panel's repaint target.
 */
#include "plugins/panels/limiter_panel.h"

#include "core/text/translation.h"
#include "data/values/unit_text.h"
#include "gui/editors/graph_editor.h"
#include "gui/editors/simple_graphs.h"

void VoLimiterPanel::CreateControls(VoControl& parent) {
    auto& editor = parent.Add<VoGraphEditor>("shapeeditor");
    editor.AddGraph(curveGraph_);
    editor.AddGraph(levelMarker_);
    for (const VoAxis axis : {VoAxis::kHorizontal, VoAxis::kVertical}) {
        editor.SetFormatter(axis, VoVolumeText);
        editor.SetAxisRenderer(axis, decibelAxis_);
    }
    editor.SetHelp(VoTranslate("<name>Transfer graph</name> shows the level that leaves the limiter for "
                               "every level that comes in. The line marks the current input level."));
    editor.SetMinimalClientSize({400, 240});
    parent.SetClientControl(&editor);
    SetRepaintTarget(editor);
}

void VoLimiterPanel::CurveGraph::ComputeValues(std::span<const double> xValues,
                                               std::span<double> yValues) const {
    // One limiter serves the whole curve. Creating one per point could mix old and new settings
    // within a single repaint.
    const VoLimiter limiter = plugin_.CreateLimiter();
    std::ranges::transform(xValues, yValues.begin(), [&](double amplitude) {
        return limiter.LimitSample(static_cast<float>(amplitude));
    });
}

void VoLimiterPanel::LevelMarker::Draw(const VoGraphEditor& editor, VoDrawer& drawer) const {
    // VoDrawMarkerLines takes a list of positions, so the single level is wrapped in an array.
    const double level[] = {plugin_.GetInputLevel()};
    VoDrawMarkerLines(editor, drawer, level, GetColor(drawer));
}
