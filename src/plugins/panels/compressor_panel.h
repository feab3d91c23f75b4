#pragma once

#include "gui/editors/axis_renderer.h"
#include "plugins/effects/compressor/compressor_plugin.h"
#include "plugins/panels/curve_panel.h"
#include "plugins/panels/function_graph.h"

/// Shows the side chain, the curve of the compressor, and the levels of the current sound.
class VoCompressorPanel final : public VoCurvePanel {
public:
    explicit VoCompressorPanel(VoCompressorAudioEffectPlugin& plugin);

protected:
    void ReadSettings() override;
    void CreateControls(VoControl& parent) override;
    void UpdateControls() override;
    void UpdateAfterParameterChange() override;
    void OnCurveEdited() override { lastKnownCurve_ = GetCurveGraph().GetData(); }

private:
    /// Draws the curve that results from the parameters. It is hidden while the plug-in uses the drawn curve.
    class TransferGraph final : public VoFunctionGraph {
    public:
        explicit TransferGraph(const VoCompressorAudioEffectPlugin& plugin)
            : VoFunctionGraph({0, 1}, {0, 1}), plugin_(plugin) {}

    protected:
        void ComputeValues(std::span<const double> xValues, std::span<double> yValues) const override;

    private:
        const VoCompressorAudioEffectPlugin& plugin_;
    };
    /// Draws a line at the current input level of each channel.
    class LevelMarkers final : public VoGraph {
    public:
        explicit LevelMarkers(const VoCompressorAudioEffectPlugin& plugin) : plugin_(plugin) {
            acceptsInput = false;
        }

        void Draw(const VoGraphEditor& editor, VoDrawer& drawer) const override;

    private:
        const VoCompressorAudioEffectPlugin& plugin_;
    };

    void CreateSideChainPanel(VoControl& parent);
    void CreateMeters(VoControl& editor);

    VoCompressorAudioEffectPlugin& plugin_;
    VoCompressorAudioEffectPlugin::SideChain sideChain_; ///< copy of the plug-in's settings
    /// The drawn curve when the panel last read or wrote it. If the plug-in now has another curve, the panel
    /// must read it again.
    VoEnvelopeData lastKnownCurve_;
    TransferGraph transferGraph_{plugin_};
    LevelMarkers levelMarkers_{plugin_};
    std::shared_ptr<const VoAxisRenderer> decibelAxis_ = std::make_shared<VoAxisRendererVolumedB>(0);
};
