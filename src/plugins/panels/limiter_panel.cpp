#include "plugins/panels/limiter_panel.h"

#include "core/text/translation.h"
#include "data/values/unit_text.h"
#include "gui/editors/graph_editor.h"
#include "gui/editors/simple_graphs.h"

void VoLimiterPanel::Build(VoControl& parent) {
    auto& editor = parent.Add<VoGraphEditor>("shapeeditor");
    editor.AddGraph(curve_);
    editor.AddGraph(level_);
    for (const VoAxis axis : {VoAxis::kHorizontal, VoAxis::kVertical}) {
        editor.SetFormatter(axis, VoVolumeText);
        editor.SetAxisRenderer(axis, decibels_);
    }
    editor.SetHelp(
        VoTranslate("<name>Transfer graph</name> shows the level that leaves the limiter for every "
                    "level that comes in. The line marks the present one."));
    editor.SetMinimalClientSize({400, 240});
    parent.SetClientControl(&editor);
    SetDisplay(editor);
}

void VoLimiterPanel::Curve::Compute(std::span<const double> places, std::span<double> values) const {
    const VoLimiter limiter = plugin_.MakeLimiter();
    std::ranges::transform(places, values.begin(),
                           [&](double place) { return limiter.Limit(static_cast<float>(place)); });
}

void VoLimiterPanel::Level::Draw(const VoGraphEditor& editor, VoDrawer& drawer) const {
    const double level[] = {plugin_.GetLevel()};
    VoDrawMarkerLines(editor, drawer, level, GetColor(drawer));
}
