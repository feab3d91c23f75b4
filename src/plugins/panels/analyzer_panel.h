#pragma once

#include "gui/editors/axis_renderer.h"
#include "plugins/effects/analyzer/analyzer_plugin.h"
#include "plugins/panels/function_graph.h"
#include "plugins/panels/settings_panel.h"

/// The spectrum of the running sound, with the peaks that it had and another one to compare it with.
class VoAnalyzerPanel final : public VoSettingsPanel {
public:
    explicit VoAnalyzerPanel(VoAnalyzerAudioEffectPlugin& plugin);

protected:
    void ReadSettings() override;
    void Build(VoControl& parent) override;
    void ShowSettings() override;
    void OnClosed() override { plugin_.SetWatched(false); }

private:
    /// One of the spectra, in dB over the decimal logarithm of the frequency: a line or bars, as the analyser's
    /// mode says.
    class Spectrum final : public VoFunctionGraph {
    public:
        Spectrum(const VoAnalyzerAudioEffectPlugin& plugin, VoAnalyzerGraph source);

        VoColor GetColor(const VoDrawer& drawer) const override;
        /// A part of the graph is drawn as the rest was, the whole with the sound as it is now.
        void Draw(const VoGraphEditor& editor, VoDrawer& drawer) const override;
        /// Goes on to the sound as it is now. In each column of the graph area, `tops` moves up to the first row
        /// that this changes.
        void Update(const VoGraphEditor& editor, int barWidth, std::span<int> tops);

    protected:
        void Compute(std::span<const double> places, std::span<double> values) const override;

    private:
        struct Bar {
            VoRect rectangle;
            std::uint8_t loudness; ///< beside the loudest bar

            bool operator==(const Bar&) const = default;
        };
        VoVector<Bar> MakeBars(const VoGraphEditor& editor, int barWidth) const;
        void DrawBars(const VoGraphEditor& editor, VoDrawer& drawer, int barWidth) const;

        const VoAnalyzerAudioEffectPlugin& plugin_;
        VoAnalyzerGraph source_;
        mutable VoDisplaySpectrum heights_ = {}; ///< as they were drawn
    };

    void BuildButtons(VoControl& editor);
    /// The sound went on: repaints what that changes.
    void RepaintChanges(VoGraphEditor& editor);
    /// Buttons were switched: hands their states to the plug-in.
    void PassOn();

    VoAnalyzerAudioEffectPlugin& plugin_;
    // Copies of the plug-in's switches.
    bool isFrozen_ = false;
    bool isNormalized_ = false;
    bool showsPeaks_ = false;
    bool showsComparison_ = false;
    Spectrum current_{plugin_, VoAnalyzerGraph::kCurrent};
    Spectrum peaks_{plugin_, VoAnalyzerGraph::kPeaks};
    Spectrum comparison_{plugin_, VoAnalyzerGraph::kComparison};
    std::shared_ptr<const VoAxisRenderer> frequencies_ = std::make_shared<VoAxisRendererFrequencyLog>();
    std::shared_ptr<const VoAxisRenderer> levels_ = std::make_shared<VoAxisRendererVolumedBValues>(-60, 0, 6);
};
