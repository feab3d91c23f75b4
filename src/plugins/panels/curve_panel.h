#pragma once

#include "gui/editors/envelope_graph.h"
#include "gui/editors/graph_editor.h"
#include "plugins/common/curve_plugin.h"
#include "plugins/panels/settings_panel.h"

/// Base of the panels that are one drawn curve.
class VoCurvePanel : public VoSettingsPanel {
public:
    explicit VoCurvePanel(VoCurvePlugin& plugin);

protected:
    void ReadSettings() override { curve_.SetData(plugin_.GetCurve()); }
    /// The curve comes after the graphs that lie behind it.
    VoGraphEditor& AddEditor(VoControl& parent, const VoString& name, const VoString& help,
                             VoGraph* behind = nullptr);

    VoEnvelopeGraph& GetCurve() { return curve_; }
    /// The curve was edited by hand.
    virtual void OnDrawn() {}

private:
    VoCurvePlugin& plugin_;
    VoEnvelopeGraph curve_;
};
