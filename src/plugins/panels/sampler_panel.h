#pragma once

#include "plugins/instruments/sampler/sampler_plugin.h"
#include "plugins/panels/sample_panel.h"

/// The sample and its volume.
class VoSamplerPanel final : public VoSamplePanel {
public:
    explicit VoSamplerPanel(VoSamplerAudioStreamPlugin& plugin) : VoSamplePanel(plugin) {}

protected:
    void Build(VoControl& parent) override;
};
