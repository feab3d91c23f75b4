#pragma once

#include "audio/generators/band_pass_filter.h"
#include "audio/generators/envelope_filter.h"
#include "audio/generators/mixer.h"
#include "audio/generators/noise_source.h"
#include "audio/generators/oscillator_source.h"

/// Four oscillators and two sources of noise, each with a filter and an envelope of its own, and the mixer
/// that joins them. At first only one oscillator sounds.
class VoSynthesizer {
public:
    /// Whoever plays the notes holds the lock meanwhile.
    explicit VoSynthesizer(VoSynchronizer& lock);
    VoSynthesizer(const VoSynthesizer&) = delete;
    VoSynthesizer& operator=(const VoSynthesizer&) = delete;

    /// Plays the notes and holds all settings.
    VoMixerAudioFilter mixer;

private:
    template <class Source>
    struct Chain {
        Source source;
        VoBandPassAudioFilter filter;
        VoEnvelopeAudioFilter envelope;
    };

    Chain<VoOscillatorAudioSource> oscillators_[4];
    Chain<VoNoiseGeneratorAudioSource> noises_[2];
};
