#pragma once

#include "gui/editors/axis_renderer.h"
#include "plugins/effects/compressor/compressor_plugin.h"
#include "plugins/panels/curve_panel.h"
#include "plugins/panels/function_graph.h"

/// The side chain, what comes out of the compressor for what goes in, and what that does to the running sound.
class VoCompressorPanel final : public VoCurvePanel {
public:
    explicit VoCompressorPanel(VoCompressorAudioEffectPlugin& plugin);

protected:
    void ReadSettings() override;
    void Build(VoControl& parent) override;
    void ShowSettings() override;
    void ShowParameters() override;
    void OnDrawn() override { known_ = GetCurve().GetData(); }

private:
    /// The curve that the parameters make.
    class Transfer final : public VoFunctionGraph {
    public:
        explicit Transfer(const VoCompressorAudioEffectPlugin& plugin)
            : VoFunctionGraph({0, 1}, {0, 1}), plugin_(plugin) {}

    protected:
        void Compute(std::span<const double> places, std::span<double> values) const override;

    private:
        const VoCompressorAudioEffectPlugin& plugin_;
    };
    /// Where the sound is on the curve.
    class Levels final : public VoGraph {
    public:
        explicit Levels(const VoCompressorAudioEffectPlugin& plugin) : plugin_(plugin) { takesInput = false; }

        void Draw(const VoGraphEditor& editor, VoDrawer& drawer) const override;

    private:
        const VoCompressorAudioEffectPlugin& plugin_;
    };

    void BuildSideChain(VoControl& parent);
    void BuildMeters(VoControl& editor);

    VoCompressorAudioEffectPlugin& plugin_;
    VoCompressorAudioEffectPlugin::SideChain sideChain_; ///< a copy
    VoEnvelopeData known_; ///< the plug-in's drawn curve, when it was last read or written
    Transfer transfer_{plugin_};
    Levels levels_{plugin_};
    std::shared_ptr<const VoAxisRenderer> decibels_ = std::make_shared<VoAxisRendererVolumedB>(0);
};
