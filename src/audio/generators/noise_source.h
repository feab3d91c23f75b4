#pragma once

#include "audio/generators/audio_source.h"

/// A generator of white noise. It ignores the pitch of the note.
class VoNoiseGeneratorAudioSource final : public VoAudioSource {
public:
    VoNoiseGeneratorAudioSource() : VoAudioSource("Noise", "NoiseGen") {}

    std::unique_ptr<VoVoice> CreateVoice(double gain, double pitch) const override;
    void Save(VoXMLItem& item) const override { SaveLength(item); }
    Commit Load(const VoXMLItem& item) override;
};
