#pragma once

#include "gui/editors/simple_graphs.h"
#include "plugins/effects/convolver/convolver_plugin.h"
#include "plugins/panels/curve_panel.h"

/// The curve, and the weights that are taken from it.
class VoConvolverPanel final : public VoCurvePanel {
public:
    explicit VoConvolverPanel(VoConvolverAudioEffectPlugin& plugin) : VoCurvePanel(plugin), plugin_(plugin) {}

protected:
    void Build(VoControl& parent) override;
    void ShowSettings() override { ShowWeights(); }
    void ShowParameters() override { ShowWeights(); }
    void OnDrawn() override { ShowWeights(); }

private:
    void ShowWeights();

    VoConvolverAudioEffectPlugin& plugin_;
    VoBarGraph weights_{{-1, 1}};
};
