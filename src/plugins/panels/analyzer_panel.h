#pragma once

#include "gui/editors/axis_renderer.h"
#include "plugins/effects/analyzer/analyzer_plugin.h"
#include "plugins/panels/function_graph.h"
#include "plugins/panels/settings_panel.h"

/// Shows the current spectrum of the sound, its peaks, and another spectrum for comparison.
class VoAnalyzerPanel final : public VoSettingsPanel {
public:
    explicit VoAnalyzerPanel(VoAnalyzerAudioEffectPlugin& plugin);

protected:
    void ReadSettings() override;
    void CreateControls(VoControl& parent) override;
    void UpdateControls() override;
    void OnClosed() override { plugin_.SetAnalysisEnabled(false); }

private:
    /// Draws one of the spectra as a line or as bars. The axes are the base-10 logarithm of the frequency and
    /// the level in dB.
    class SpectrumGraph final : public VoFunctionGraph {
    public:
        SpectrumGraph(const VoAnalyzerAudioEffectPlugin& plugin, VoAnalyzerGraph kind);

        VoColor GetColor(const VoDrawer& drawer) const override;
        void Draw(const VoGraphEditor& editor, VoDrawer& drawer) const override;

    protected:
        void ComputeValues(std::span<const double> xValues, std::span<double> yValues) const override;

    private:
        void DrawBars(const VoGraphEditor& editor, VoDrawer& drawer, int pointsPerBar) const;

        const VoAnalyzerAudioEffectPlugin& plugin_;
        VoAnalyzerGraph kind_;
    };

    void CreateButtons(VoControl& editor);
    /// Applies the display options to the plug-in and notifies the host that settings have changed. The
    /// freeze button doesn't use this function, because `isFrozen_` isn't saved with the settings.
    void ApplyDisplayOptions();

    VoAnalyzerAudioEffectPlugin& plugin_;
    // Copies of the plug-in's display options. The toggle buttons change them.
    bool isFrozen_ = false;
    bool isNormalized_ = false;
    bool showsPeaks_ = false;
    bool showsComparison_ = false;
    SpectrumGraph currentGraph_{plugin_, VoAnalyzerGraph::kCurrent};
    SpectrumGraph peakGraph_{plugin_, VoAnalyzerGraph::kPeaks};
    SpectrumGraph comparisonGraph_{plugin_, VoAnalyzerGraph::kComparison};
    std::shared_ptr<const VoAxisRenderer> frequencyAxis_ = std::make_shared<VoAxisRendererFrequencyLog>();
    std::shared_ptr<const VoAxisRenderer> levelAxis_ =
        std::make_shared<VoAxisRendererVolumedBValues>(-60, 0, 6);
};
