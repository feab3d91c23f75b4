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
        void Draw(const VoGraphEditor& editor, VoDrawer& drawer) const override;

    protected:
        void Compute(std::span<const double> places, std::span<double> values) const override;

    private:
        void DrawBars(const VoGraphEditor& editor, VoDrawer& drawer, int barWidth) const;

        const VoAnalyzerAudioEffectPlugin& plugin_;
        VoAnalyzerGraph source_;
    };

    void BuildButtons(VoControl& editor);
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
