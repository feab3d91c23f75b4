#pragma once

#include "gui/editors/axis_renderer.h"
#include "plugins/effects/equalizer/equalizer_plugin.h"
#include "plugins/panels/equalizer_band_graph.h"
#include "plugins/panels/function_graph.h"
#include "plugins/panels/settings_panel.h"

/// Shows the bands as points over the frequency response. Below the graph, each band has a row of controls.
class VoEqualizerPanel final : public VoSettingsPanel {
public:
    explicit VoEqualizerPanel(VoEqualizerAudioEffectPlugin& plugin);

protected:
    void ReadSettings() override;
    void CreateControls(VoControl& parent) override;
    void UpdateControls() override;

private:
    /// Draws the frequency response of all bands. The axes are the base-10 logarithm of the frequency and the
    /// gain in dB.
    class ResponseGraph final : public VoFunctionGraph {
    public:
        explicit ResponseGraph(const VoEqualizerPanel& panel);

    protected:
        void ComputeValues(std::span<const double> xValues, std::span<double> yValues) const override;

    private:
        const VoEqualizerPanel& panel_;
    };

    void CreateBandRows(VoContainer& rows);
    void CreateBandRow(VoContainer& rows, VoLayout& grid, std::size_t bandIndex);
    void ShowTypeMenu(std::size_t bandIndex, VoControl* owner);
    void ApplyBands();

    VoEqualizerAudioEffectPlugin& plugin_;
    VoEqualizerBands bands_; ///< copy of the plug-in's bands
    VoEqualizerBandGraph bandGraph_{bands_};
    ResponseGraph responseGraph_{*this};
    std::vector<VoContentDataRef> typeContents_; ///< icon or name of each filter type
    std::array<VoLink<VoButton>, std::tuple_size_v<VoEqualizerBands>> typeButtons_;
    std::shared_ptr<const VoAxisRenderer> frequencyAxis_ = std::make_shared<VoAxisRendererFrequencyLog>();
    std::shared_ptr<const VoAxisRenderer> gainAxis_ =
        std::make_shared<VoAxisRendererVolumedBValues>(-24, 24, 6);
};
