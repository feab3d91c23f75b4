/*
 * Declares the equalizer's panel, which specializes the general curve panel only in how its
 * controls are set up.
 */
#pragma once

#include "plugins/effects/graphical_equalizer/graphical_equalizer_plugin.h"
#include "plugins/panels/curve_panel.h"

class VoGraphicalEqualizerPanel final : public VoCurvePanel {
public:
    explicit VoGraphicalEqualizerPanel(VoGraphicalEqualizerAudioEffectPlugin& plugin)
        : VoCurvePanel(plugin) {}

protected:
    void CreateControls(VoControl& parent) override;
};
