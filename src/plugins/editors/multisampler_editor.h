#pragma once

#include "plugins/editors/instrument_editor.h"
#include "plugins/instruments/multisampler/multisampler_plugin.h"

/// The file, the curves and the tracks of a multisampler.
class VoMultiSamplerEditor final : public VoInstrumentEditor {
public:
    explicit VoMultiSamplerEditor(VoMultiSamplerAudioStreamPlugin& plugin);

protected:
    void ReadSettings() override;
    void Build(VoControl& parent) override;
    void ShowSettings() override;

private:
    /// Shades every other loudness of the recordings, so that one sees which of them a velocity plays.
    class Layers final : public VoGraph {
    public:
        explicit Layers(const VoMultiSamplerEditor& panel) : panel_(panel) {
            takesInput = false;
            color = VoStdColor::kBlue;
        }

        void Draw(const VoGraphEditor& editor, VoDrawer& drawer) const override;

    private:
        const VoMultiSamplerEditor& panel_;
    };

    void BuildTrack(VoControl& parent, std::size_t track);
    /// Those that can be mixed: a single one has no panel.
    std::span<const VoMultiSample::Track> GetShownTracks() const;
    void ShowTracks();

    VoMultiSamplerAudioStreamPlugin& plugin_;
    // Copies.
    std::shared_ptr<VoMultiSample> multisample_;
    VoTrackMix mix_;

    VoEnvelopeGraph velocity_;
    Layers layers_;
    std::array<VoLink<VoPanel>, VoMultiSample::kMaxTracks> tracks_;
    std::size_t shownTracks_ = 0;
};
