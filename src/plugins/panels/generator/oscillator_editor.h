/*
 * Declares the editor of an oscillator, which combines a frequency graph that it owns with a
 * signal editor that it only links to.
 */
#pragma once

#include "audio/generators/oscillator_source.h"
#include "gui/editors/signal_editor.h"
#include "plugins/panels/generator/generator_editor.h"

class VoOscillatorEditor final : public VoGeneratorEditor {
public:
    explicit VoOscillatorEditor(VoOscillatorAudioSource& source);

    void CreateControls(VoControl& parent) override;
    void UpdateControls() override;

private:
    VoOscillatorAudioSource& source_;
    VoEnvelopeGraph frequencyGraph_;
    /* Null if the control doesn't exist, so test it before use. */
    VoLink<VoSignalGeneratorEditor> signalEditor_;
};
