#include "plugins/panels/curve_panel.h"

#include "core/text/translation.h"

VoCurvePanel::VoCurvePanel(VoCurvePlugin& plugin) : VoSettingsPanel(plugin), plugin_(plugin) {
    Connect(curve_.GetChangeEvent(), [this] {
        Edit([this] { plugin_.SetCurve(curve_.GetData()); });
        OnDrawn();
    });
}

VoGraphEditor& VoCurvePanel::AddEditor(VoControl& parent, const VoString& name, const VoString& help,
                                       VoGraph* behind) {
    auto& editor = parent.Add<VoGraphEditor>(name);
    if (behind)
        editor.AddGraph(*behind);
    editor.AddGraph(curve_);
    editor.SetRanges(curve_.GetRangeX(), curve_.GetRangeY());
    editor.SetHelp(VoTranslate(help));
    editor.SetMinimalClientSize({400, 240});
    parent.SetClientControl(&editor);
    return editor;
}
