#pragma once

#include "audio/generators/oscillator_source.h"
#include "gui/editors/signal_editor.h"
#include "plugins/panels/generator/generator_editor.h"

class VoOscillatorEditor final : public VoGeneratorEditor {
public:
    explicit VoOscillatorEditor(VoOscillatorAudioSource& source);

    void Build(VoControl& parent) override;
    void ShowSettings() override;

private:
    VoOscillatorAudioSource& source_;
    VoEnvelopeGraph frequency_;
    VoLink<VoSignalGeneratorEditor> signal_;
};
