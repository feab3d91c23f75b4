/*
 * Declares a sample panel that differs from its base only in what `Build` adds.
 */
#pragma once

#include "plugins/editors/sample_editor.h"
#include "plugins/instruments/sampler/sampler_plugin.h"

/// The sample and its volume.
class VoSamplerEditor final : public VoSampleEditor {
public:
    explicit VoSamplerEditor(VoSamplerAudioStreamPlugin& plugin) : VoSampleEditor(plugin) {}

protected:
    void Build(VoControl& parent) override;
};
