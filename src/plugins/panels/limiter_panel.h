#pragma once

#include "gui/editors/axis_renderer.h"
#include "plugins/effects/limiter/limiter_plugin.h"
#include "plugins/panels/function_graph.h"
#include "plugins/panels/settings_panel.h"

/// Shows what comes out of the limiter for what goes in, and where the sound is on that curve.
class VoLimiterPanel final : public VoSettingsPanel {
public:
    explicit VoLimiterPanel(VoLimiterAudioEffectPlugin& plugin)
        : VoSettingsPanel(plugin), curve_(plugin), level_(plugin) {}

protected:
    void Build(VoControl& parent) override;

private:
    class Curve final : public VoFunctionGraph {
    public:
        explicit Curve(const VoLimiterAudioEffectPlugin& plugin)
            : VoFunctionGraph({0, 1}, {0, 1}), plugin_(plugin) {}

    protected:
        void Compute(std::span<const double> places, std::span<double> values) const override;

    private:
        const VoLimiterAudioEffectPlugin& plugin_;
    };
    class Level final : public VoGraph {
    public:
        explicit Level(const VoLimiterAudioEffectPlugin& plugin) : plugin_(plugin) { takesInput = false; }

        void Draw(const VoGraphEditor& editor, VoDrawer& drawer) const override;

    private:
        const VoLimiterAudioEffectPlugin& plugin_;
    };

    Curve curve_;
    Level level_;
    std::shared_ptr<const VoAxisRenderer> decibels_ = std::make_shared<VoAxisRendererVolumedBLinear>(0);
};
