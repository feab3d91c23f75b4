#pragma once

#include "audio/dsp/signal_generator.h"
#include "audio/generators/audio_source.h"

/// Plays a wave at a frequency that follows a drawn curve over the length of the note.
class VoOscillatorAudioSource final : public VoAudioSource {
public:
    VoOscillatorAudioSource();

    std::unique_ptr<VoVoice> CreateVoice(double gain, double pitch) const override;
    void Save(VoXMLItem& item) const override;
    Commit Load(const VoXMLItem& item) override;
    void CopyFrom(const VoAudioGeneratorObject& other) override;

    double phase = 0.0;       ///< of the wave at the start of a note, in cycles, 0 to 1
    VoEnvelopeData frequency; ///< the decimal logarithm of Hz, over a length of 1
    VoSignalGenerator generator;
};
