#pragma once

#include "data/content/appearance.h"
#include "plugins/instruments/multisampler/multisampler_plugin.h"
#include "plugins/panels/instrument_panel.h"

/// The panel of the multisampler, with its file, its curves and its tracks.
class VoMultiSamplerPanel final : public VoInstrumentPanel {
public:
    explicit VoMultiSamplerPanel(VoMultiSamplerAudioStreamPlugin& plugin);

protected:
    void ReadSettings() override;
    void CreateControls(VoControl& parent) override;
    void UpdateControls() override;
    void UpdateAfterParameterChange() override;
    double GetSoundLength() const override { return maxSoundLength_; }

private:
    /// Shades every other velocity layer, so that the user sees which layer a velocity plays.
    class VelocityLayerGraph final : public VoGraph {
    public:
        explicit VelocityLayerGraph(const VoMultiSamplerPanel& panel) : panel_(panel) {
            acceptsInput = false;
            color = VoStdColor::kBlue;
        }

        void Draw(const VoGraphEditor& editor, VoDrawer& drawer) const override;

    private:
        const VoMultiSamplerPanel& panel_;
    };

    /// Copies the data of the multisample that the panel displays, but not the settings that the user edits.
    void ReadMultiSample();
    void CreateTrackPanel(VoControl& parent, std::size_t trackIndex);
    void UpdateTrackPanels();

    VoMultiSamplerAudioStreamPlugin& plugin_;
    std::weak_ptr<const VoMultiSample> displayedMultiSample_; ///< only used to detect a change
    // Copies of data from the plug-in.
    double maxSoundLength_ = 0; ///< length of the longest recording, in seconds
    std::vector<VoMultiSample::VelocityLayer> velocityLayers_;
    std::vector<VoMultiSample::Track> mixedTracks_; ///< empty if the multisample has only one track
    VoTrackMix trackMix_;

    VoEnvelopeGraph velocityGraph_;
    VelocityLayerGraph velocityLayerGraph_;
    std::array<VoLink<VoPanel>, VoMultiSample::kMaxTracks> trackPanels_;
};
