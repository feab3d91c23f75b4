/*
 * Adapts the general curve panel to the wave shaper by extending the creation of its controls and
 * holding the renderer for the axes.
 */
#pragma once

#include "gui/editors/axis_renderer.h"
#include "plugins/effects/wave_shaper/wave_shaper_plugin.h"
#include "plugins/panels/curve_panel.h"

class VoWaveShaperPanel final : public VoCurvePanel {
public:
    explicit VoWaveShaperPanel(VoWaveShaperAudioEffectPlugin& plugin) : VoCurvePanel(plugin) {}

protected:
    void CreateControls(VoControl& parent) override;

private:
    std::shared_ptr<const VoAxisRenderer> decibelAxis_ = std::make_shared<VoAxisRendererVolumedB>(0);
};
