#pragma once

#include "plugins/instruments/sampler/sampler_plugin.h"
#include "plugins/panels/sample_panel.h"

/// The panel of the sampler, with its sample and the volume curve.
class VoSamplerPanel final : public VoSamplePanel {
public:
    explicit VoSamplerPanel(VoSamplerAudioStreamPlugin& plugin) : VoSamplePanel(plugin) {}

protected:
    void CreateControls(VoControl& parent) override;
};
