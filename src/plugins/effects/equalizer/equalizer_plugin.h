#pragma once

#include "audio/plugin/effect_plugin.h"
#include "plugins/effects/equalizer/equalizer.h"

/// Adds a "point" for every band.
void VoSaveBands(const VoEqualizerBands& bands, VoXMLItem& graph);
/// Bands that have no point stay as they are, and further points don't count.
void VoLoadBands(VoEqualizerBands& bands, const VoXMLItem& graph, double gainScale = 1);

/// Makes single bands louder or softer.
class VoEqualizerAudioEffectPlugin final : public VoAudioEffectPlugin {
public:
    VoEqualizerAudioEffectPlugin();

    void UpdateParameters() override;
    void SaveSettings(VoXMLItem& settings) const override;
    void LoadSettings(const VoXMLItem& settings) override;

    // For panels, under the edit lock.
    const VoEqualizerBands& GetBands() const { return bands_; }
    void SetBands(const VoEqualizerBands& bands) { bands_ = bands; }
    /// What such bands do to the sound as the host plays it now; on any thread.
    VoEqualizer::Filters MakeFilters(const VoEqualizerBands& bands) const;

protected:
    void Clear() override { equalizer_.Clear(GetSampleRate()); }
    void Process(const VoChannels& input, VoChannels output) override { equalizer_.Process(input, output); }

private:
    VoEqualizerBands bands_; ///< under the edit lock
    VoEqualizer equalizer_;
};
