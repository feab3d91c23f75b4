#pragma once

#include "audio/generators/noise_source.h"
#include "plugins/panels/generator/generator_editor.h"

class VoNoiseEditor final : public VoGeneratorEditor {
public:
    explicit VoNoiseEditor(VoNoiseGeneratorAudioSource& source) : source_(source) {}

    void CreateControls(VoControl& parent) override;

private:
    VoNoiseGeneratorAudioSource& source_;
};

/// Adds a slider for the length of the source's notes.
void VoAddLengthSlider(VoPanel& panel, VoAudioSource& source);
