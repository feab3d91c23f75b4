#pragma once

#include "audio/plugin/effect_plugin.h"
#include "plugins/effects/equalizer/equalizer.h"

/// Appends a "point" element to `graph` for each band.
void VoSaveBands(const VoEqualizerBands& bands, VoXMLItem& graph);
/// Loads bands from the "point" elements of `graph`, and multiplies their gains by `gainScale`. Bands without
/// an element stay unchanged, and surplus elements are ignored.
void VoLoadBands(VoEqualizerBands& bands, const VoXMLItem& graph, double gainScale = 1);

/// An effect that amplifies or attenuates six frequency bands.
class VoEqualizerAudioEffectPlugin final : public VoAudioEffectPlugin {
public:
    VoEqualizerAudioEffectPlugin();

    void UpdateParameters() override;
    void SaveSettings(VoXMLItem& settings) const override;
    void LoadSettings(const VoXMLItem& settings) override;

    // Functions for panels. The caller must hold the edit lock.
    const VoEqualizerBands& GetBands() const { return bands_; }
    void SetBands(const VoEqualizerBands& bands) { bands_ = bands; }
    /// Returns the filters of `bands` for the current sample rate. Any thread may call this function, also
    /// without the edit lock.
    VoEqualizer::Filters DesignFilters(const VoEqualizerBands& bands) const;

protected:
    void Clear() override { equalizer_.Clear(GetSampleRate()); }
    void Process(const VoChannels& input, VoChannels output) override { equalizer_.Process(input, output); }

private:
    VoEqualizerBands bands_; ///< protected by the edit lock
    VoEqualizer equalizer_;
};
