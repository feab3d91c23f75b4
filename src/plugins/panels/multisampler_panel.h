#pragma once

#include "data/content/appearance.h"
#include "plugins/instruments/multisampler/multisampler_plugin.h"
#include "plugins/panels/instrument_panel.h"

/// The file, the curves and the tracks of a multisampler.
class VoMultiSamplerPanel final : public VoInstrumentPanel {
public:
    explicit VoMultiSamplerPanel(VoMultiSamplerAudioStreamPlugin& plugin);

protected:
    void ReadSettings() override;
    void Build(VoControl& parent) override;
    void ShowSettings() override;
    void ShowParameters() override;
    double GetSoundLength() const override { return length_; }

private:
    /// Reads what the panel shows of the file, but nothing that the user edits.
    void ReadMultiSample();

    /// Shades every other loudness of the recordings, so that one sees which of them a velocity plays.
    class Layers final : public VoGraph {
    public:
        explicit Layers(const VoMultiSamplerPanel& panel) : panel_(panel) {
            takesInput = false;
            color = VoStdColor::kBlue;
        }

        void Draw(const VoGraphEditor& editor, VoDrawer& drawer) const override;

    private:
        const VoMultiSamplerPanel& panel_;
    };

    void BuildTrack(VoControl& parent, std::size_t track);
    void ShowTracks();

    VoMultiSamplerAudioStreamPlugin& plugin_;
    std::weak_ptr<const VoMultiSample> shown_; ///< only to tell it from another one
    // Copies.
    double length_ = 0; ///< seconds of the longest recording
    std::vector<VoMultiSample::Group> groups_;
    std::vector<VoMultiSample::Track> recorded_; ///< tracks to mix: none when there is a single one
    VoTrackMix mix_;

    VoEnvelopeGraph velocity_;
    Layers layers_;
    std::array<VoLink<VoPanel>, VoMultiSample::kMaxTracks> tracks_;
};
