/*
 * Ties the editor to one oscillator source, held by reference, which must therefore outlive the
 * editor.
 */
#pragma once

#include "audio/generators/oscillator_source.h"
#include "plugins/editors/generator/generator_editor.h"

class VoOscillatorEditor final : public VoGeneratorEditor {
public:
    explicit VoOscillatorEditor(VoOscillatorAudioSource& source) : source_(source) {}

    void Build(VoControl& parent) override;

private:
    VoOscillatorAudioSource& source_;
};
