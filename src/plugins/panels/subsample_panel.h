#pragma once

#include "data/values/value_kinds.h"
#include "plugins/instruments/subsample_synthesizer/subsample_synthesizer_plugin.h"
#include "plugins/panels/instrument_panel.h"

/// The library, the sound and the ten bands of a subsample synthesizer.
class VoSubSamplePanel final : public VoInstrumentPanel {
public:
    explicit VoSubSamplePanel(VoSubSampleSynthesizerAudioStreamPlugin& plugin);

protected:
    void ReadSettings() override;
    void Build(VoControl& parent) override;
    bool IsFileChosen() const override;

private:
    /// What the trackers of a band are bound to, with the ranges that the library gives them.
    struct Band {
        std::shared_ptr<VoValueNumber<float>> color;
        std::shared_ptr<VoValueNumber<std::int32_t>> offset;
        std::shared_ptr<VoValueVolume> volume;
    };

    void BuildRandomization(VoPanel& panel);
    void BuildBand(VoPanel& panel, std::size_t index);
    void Randomize();
    /// The bands were edited by hand: makes their sound.
    void Render();

    VoSubSampleSynthesizerAudioStreamPlugin& plugin_;
    // Copies, and what a person chose for the next random sound.
    VoSubSampleGenerator generator_;
    float spread_ = 0;
    double volumeDeviance_ = 0;
    double offsetDeviance_ = 0;

    std::array<Band, VoSubSampleLibrary::kGroupCount> bands_;
};
