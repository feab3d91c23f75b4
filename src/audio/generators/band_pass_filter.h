#pragma once

#include "audio/generators/audio_filter.h"

/// A low-pass and a high-pass filter. Their cutoff frequencies follow the pitch of the note.
class VoBandPassAudioFilter final : public VoAudioFilter {
public:
    VoBandPassAudioFilter() : VoAudioFilter("band-pass filter", "BandPass") {}

    std::unique_ptr<VoVoice> CreateVoice(double gain, double pitch) const override;
    void Save(VoXMLItem& item) const override;
    Commit Load(const VoXMLItem& item) override;
    void CopyFrom(const VoAudioGeneratorObject& other) override;

    struct Settings {
        std::int32_t lowPassEnabled = 0;
        double lowPassCutOff = 2000.0; ///< Hz, 20 to 20000
        std::int32_t highPassEnabled = 0;
        double highPassCutOff = 1000.0; ///< Hz, 20 to 20000
        double resonance = 0.5;         ///< 0 to 1
    };
    Settings settings;
};
