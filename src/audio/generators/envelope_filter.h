#pragma once

#include "audio/envelope/envelope_data.h"
#include "audio/generators/audio_filter.h"

/// Shapes the volume of its input over the length of the note by a drawn curve.
class VoEnvelopeAudioFilter final : public VoAudioFilter {
public:
    VoEnvelopeAudioFilter();

    std::unique_ptr<VoVoice> CreateVoice(double gain, double pitch) const override;
    void Save(VoXMLItem& item) const override;
    Commit Load(const VoXMLItem& item) override;
    void CopyFrom(const VoAudioGeneratorObject& other) override;

    VoEnvelopeData volume; ///< linear gain over a length of 1
};
