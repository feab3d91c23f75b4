#pragma once

#include "audio/generators/noise_source.h"
#include "plugins/panels/generator/generator_editor.h"

class VoNoiseEditor final : public VoGeneratorEditor {
public:
    explicit VoNoiseEditor(VoNoiseGeneratorAudioSource& source) : source_(source) {}

    void Build(VoControl& parent) override;

private:
    VoNoiseGeneratorAudioSource& source_;
};

/// The length of a source's notes.
void VoAddLengthTracker(VoPanel& panel, VoAudioSource& source);
