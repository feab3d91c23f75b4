#pragma once

#include "audio/generators/band_pass_filter.h"
#include "audio/generators/envelope_filter.h"
#include "audio/generators/mixer.h"
#include "audio/generators/noise_source.h"
#include "audio/generators/oscillator_source.h"

/// Four oscillators and two noise sources, each with a filter and an envelope, and a mixer that combines
/// them. Initially, only the first oscillator is enabled.
class VoSynthesizer {
public:
    /// `lock` must be held while notes are rendered. The oscillators acquire it when their waves change.
    explicit VoSynthesizer(VoSynchronizer& lock);
    VoSynthesizer(const VoSynthesizer&) = delete;
    VoSynthesizer& operator=(const VoSynthesizer&) = delete;

    void CopyFrom(const VoSynthesizer& other);
    /// Copies all settings of a source, filter or envelope from another synthesizer.
    void CopyObjectSettings(const VoAudioGeneratorObject& object);
    /// Returns the source, filter or envelope with the same type name as `object`, which belongs to another
    /// synthesizer.
    VoAudioGeneratorObject& FindCorrespondingObject(const VoAudioGeneratorObject& object) const;

    template <class Source>
    struct Chain {
        Source source;
        VoBandPassAudioFilter filter;
        VoEnvelopeAudioFilter envelope;
    };
    Chain<VoOscillatorAudioSource> oscillators[4];
    Chain<VoNoiseGeneratorAudioSource> noises[2];
    /// Renders the notes, and saves and loads the settings of the whole synthesizer.
    VoMixerAudioFilter mixer;

private:
    std::vector<VoAudioGeneratorObject*> objects_; ///< the sources, filters and envelopes of all chains
};
