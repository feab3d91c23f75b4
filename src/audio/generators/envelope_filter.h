#pragma once

#include "audio/envelope/envelope_data.h"
#include "audio/generators/audio_filter.h"

/// A filter that changes the volume of its input over the length of the note. The user draws the volume
/// curve.
class VoEnvelopeAudioFilter final : public VoAudioFilter {
public:
    VoEnvelopeAudioFilter();

    std::unique_ptr<VoVoice> CreateVoice(double gain, double pitch) const override;
    void Save(VoXMLItem& item) const override;
    Commit Load(const VoXMLItem& item) override;
    void CopyFrom(const VoAudioGeneratorObject& other) override;

    VoEnvelopeData volume; ///< linear gain for x from 0 (start of the note) to 1 (end)
};
