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

    /// Takes over all settings of another one.
    void CopyFrom(const VoSynthesizer& other);
    /// Takes over those of one object of another synthesizer, and what its mixer knows of it.
    void CopyObject(const VoAudioGeneratorObject& object);
    /// The present settings of the object that stands where `object` does in another synthesizer.
    VoAudioGeneratorObject& FindLike(const VoAudioGeneratorObject& object) const;

    template <class Source>
    struct Chain {
        Source source;
        VoBandPassAudioFilter filter;
        VoEnvelopeAudioFilter envelope;
    };
    Chain<VoOscillatorAudioSource> oscillators[4];
    Chain<VoNoiseGeneratorAudioSource> noises[2];
    /// Plays the notes and holds all settings.
    VoMixerAudioFilter mixer;

private:
    std::vector<VoAudioGeneratorObject*> objects_; ///< of all chains
};
