/*
 * Keeps the coefficient bars in step with the curve, by computing them again after an update of
 * the controls, a change of a parameter or an edit.
 */
#pragma once

#include "gui/editors/simple_graphs.h"
#include "plugins/effects/convolver/convolver_plugin.h"
#include "plugins/panels/curve_panel.h"

/// Shows the drawn curve, and the filter coefficients that are computed from it.
class VoConvolverPanel final : public VoCurvePanel {
public:
    explicit VoConvolverPanel(VoConvolverAudioEffectPlugin& plugin) : VoCurvePanel(plugin), plugin_(plugin) {}

protected:
    void CreateControls(VoControl& parent) override;
    void UpdateControls() override { UpdateCoefficientGraph(); }
    void UpdateAfterParameterChange() override { UpdateCoefficientGraph(); }
    void OnCurveEdited() override { UpdateCoefficientGraph(); }

private:
    void UpdateCoefficientGraph();

    VoConvolverAudioEffectPlugin& plugin_;
    // Holds derived values only, while the base class keeps the curve.
    VoBarGraph coefficientGraph_{{-1, 1}};
};
