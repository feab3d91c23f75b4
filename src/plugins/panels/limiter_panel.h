/*
 * Declares a panel that owns two graphs for the same editor, a computed curve and a level marker.
 * Both refer to the plug-in, so it must outlive the panel.
 */
#pragma once

#include "gui/editors/axis_renderer.h"
#include "plugins/effects/limiter/limiter_plugin.h"
#include "plugins/panels/function_graph.h"
#include "plugins/panels/settings_panel.h"

/// Shows the curve of the limiter, with a line at the current input level.
class VoLimiterPanel final : public VoSettingsPanel {
public:
    explicit VoLimiterPanel(VoLimiterAudioEffectPlugin& plugin)
        : VoSettingsPanel(plugin), curveGraph_(plugin), levelMarker_(plugin) {}

protected:
    void CreateControls(VoControl& parent) override;

private:
    class CurveGraph final : public VoFunctionGraph {
    public:
        // Input and output are amplitudes from 0 to 1. The baseline keeps its default of 0, so the
        // fill reaches from the curve down to the lower edge.
        explicit CurveGraph(const VoLimiterAudioEffectPlugin& plugin)
            : VoFunctionGraph({0, 1}, {0, 1}), plugin_(plugin) {}

    protected:
        void ComputeValues(std::span<const double> xValues, std::span<double> yValues) const override;

    private:
        const VoLimiterAudioEffectPlugin& plugin_;
    };
    class LevelMarker final : public VoGraph {
    public:
        explicit LevelMarker(const VoLimiterAudioEffectPlugin& plugin) : plugin_(plugin) {
            // The marker only displays a measured level, so there is nothing to drag.
            acceptsInput = false;
        }

        void Draw(const VoGraphEditor& editor, VoDrawer& drawer) const override;

    private:
        const VoLimiterAudioEffectPlugin& plugin_;
    };

    CurveGraph curveGraph_;
    LevelMarker levelMarker_;
    // Both axes share this renderer, so equal levels lie at the same relative position on each.
    std::shared_ptr<const VoAxisRenderer> decibelAxis_ = std::make_shared<VoAxisRendererVolumedBLinear>(0);
};
