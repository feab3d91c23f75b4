#pragma once

#include "gui/editors/envelope_graph.h"
#include "gui/editors/graph_editor.h"
#include "plugins/common/curve_plugin.h"
#include "plugins/panels/settings_panel.h"

/// The base class of panels in which the user draws a curve.
class VoCurvePanel : public VoSettingsPanel {
public:
    explicit VoCurvePanel(VoCurvePlugin& plugin);

protected:
    void ReadSettings() override { curveGraph_.SetData(plugin_.GetCurve()); }
    /// Adds an editor for the curve. `background` is a graph to draw behind the curve, or null.
    VoGraphEditor& AddCurveEditor(VoControl& parent, const VoString& name, const VoString& help,
                                  VoGraph* background = nullptr);

    VoEnvelopeGraph& GetCurveGraph() { return curveGraph_; }
    virtual void OnCurveEdited() {}

private:
    VoCurvePlugin& plugin_;
    VoEnvelopeGraph curveGraph_;
};
