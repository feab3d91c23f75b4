#pragma once

#include "data/values/value_kinds.h"
#include "plugins/instruments/subsample_synthesizer/subsample_synthesizer_plugin.h"
#include "plugins/panels/instrument_panel.h"

/// The panel of the subsample synthesizer, with its library, the volume curve and the ten bands.
class VoSubSamplePanel final : public VoInstrumentPanel {
public:
    explicit VoSubSamplePanel(VoSubSampleSynthesizerAudioStreamPlugin& plugin);

protected:
    void ReadSettings() override;
    void CreateControls(VoControl& parent) override;
    bool HasChosenFile() const override;

private:
    /// The values that the sliders of a band show. `color` is the index of a subsample, so its range depends
    /// on the library.
    struct BandValues {
        std::shared_ptr<VoValueNumber<float>> color;
        std::shared_ptr<VoValueNumber<std::int32_t>> offset;
        std::shared_ptr<VoValueVolume> volume;
    };

    void CreateRandomizationControls(VoPanel& panel);
    void CreateBandControls(VoPanel& panel, std::size_t bandIndex);
    void RandomizeBands();
    /// Applies the edited bands to the plug-in, which renders their sound.
    void ApplyBands();

    VoSubSampleSynthesizerAudioStreamPlugin& plugin_;
    // Copies of data from the plug-in. The deviances determine how much the volumes and offsets of the bands
    // vary when the plug-in creates a random sound.
    VoSubSampleGenerator generator_;
    float colorSpread_ = 0;
    double volumeDeviance_ = 0;
    double offsetDeviance_ = 0;

    std::array<BandValues, VoSubSampleLibrary::kGroupCount> bandValues_;
};
