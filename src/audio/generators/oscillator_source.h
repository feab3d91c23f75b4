#pragma once

#include "audio/dsp/signal_generator.h"
#include "audio/generators/audio_source.h"

/// An oscillator. Its frequency follows a curve that the user draws, over the length of the note.
class VoOscillatorAudioSource final : public VoAudioSource {
public:
    VoOscillatorAudioSource();

    std::unique_ptr<VoVoice> CreateVoice(double gain, double pitch) const override;
    void Save(VoXMLItem& item) const override;
    Commit Load(const VoXMLItem& item) override;
    void CopyFrom(const VoAudioGeneratorObject& other) override;

    double phase = 0.0; ///< phase at the start of a note, in periods from 0 to 1
    /// The decimal logarithm of the frequency in Hz, for x from 0 (start of the note) to 1 (end).
    VoEnvelopeData frequency;
    VoSignalGenerator generator;
};
