#pragma once

#include "gui/editors/axis_renderer.h"
#include "gui/editors/envelope_graph.h"
#include "gui/editors/graph_editor.h"
#include "gui/editors/simple_graphs.h"
#include "plugins/effects/convolver/convolver_plugin.h"
#include "plugins/effects/graphical_equalizer/graphical_equalizer_plugin.h"
#include "plugins/effects/wave_shaper/wave_shaper_plugin.h"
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

class VoWaveShaperPanel final : public VoCurvePanel {
public:
    explicit VoWaveShaperPanel(VoWaveShaperAudioEffectPlugin& plugin) : VoCurvePanel(plugin) {}

protected:
    void Build(VoControl& parent) override;

private:
    std::shared_ptr<const VoAxisRenderer> decibels_ = std::make_shared<VoAxisRendererVolumedB>(0);
};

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

class VoGraphicalEqualizerPanel final : public VoCurvePanel {
public:
    explicit VoGraphicalEqualizerPanel(VoGraphicalEqualizerAudioEffectPlugin& plugin)
        : VoCurvePanel(plugin) {}

protected:
    void Build(VoControl& parent) override;
};
