/*
 * Passes edits of the drawn curve on to the plug-in and gives derived panels an editor for it.
 */
#include "plugins/panels/curve_panel.h"

#include "core/text/translation.h"

VoCurvePanel::VoCurvePanel(VoCurvePlugin& plugin) : VoSettingsPanel(plugin), plugin_(plugin) {
    Connect(curveGraph_.GetChangeEvent(), [this] {
        EditSettings([this] { plugin_.SetCurve(curveGraph_.GetData()); });
        // Comes after SetCurve, so that an override finds the new curve in the plug-in as well as
        // in the graph.
        OnCurveEdited();
    });
}

VoGraphEditor& VoCurvePanel::AddCurveEditor(VoControl& parent, const VoString& name, const VoString& help,
                                            VoGraph* background) {
    auto& editor = parent.Add<VoGraphEditor>(name);
    if (background)
        editor.AddGraph(*background);
    editor.AddGraph(curveGraph_);
    editor.SetRanges(curveGraph_.GetRangeX(), curveGraph_.GetRangeY());
    editor.SetHelp(VoTranslate(help));
    editor.SetMinimalClientSize({400, 240});
    parent.SetClientControl(&editor);
    return editor;
}
