#pragma once

#include "gui/editors/axis_renderer.h"
#include "plugins/effects/equalizer/equalizer_plugin.h"
#include "plugins/panels/equalizer_bands.h"
#include "plugins/panels/function_graph.h"
#include "plugins/panels/settings_panel.h"

/// The bands as points over the response that they make together, and below it as rows of controls.
class VoEqualizerPanel final : public VoSettingsPanel {
public:
    explicit VoEqualizerPanel(VoEqualizerAudioEffectPlugin& plugin);

protected:
    void ReadSettings() override;
    void Build(VoControl& parent) override;
    void ShowSettings() override;

private:
    /// In dB over the decimal logarithm of the frequency.
    class Response final : public VoFunctionGraph {
    public:
        explicit Response(const VoEqualizerPanel& panel);

    protected:
        void Compute(std::span<const double> places, std::span<double> values) const override;

    private:
        const VoEqualizerPanel& panel_;
    };

    void BuildRows(VoContainer& rows);
    void BuildRow(VoContainer& rows, VoLayout& grid, std::size_t index);
    void ChooseType(std::size_t index, VoControl* owner);
    /// The bands were edited: hands them to the plug-in.
    void PassOn();

    VoEqualizerAudioEffectPlugin& plugin_;
    VoEqualizerBands bands_; ///< a copy
    VoEqualizerBandGraph points_{bands_};
    Response response_{*this};
    std::vector<VoContentDataRef> types_; ///< what stands for each type of filter
    std::array<VoLink<VoButton>, std::tuple_size_v<VoEqualizerBands>> typeButtons_;
    std::shared_ptr<const VoAxisRenderer> frequencies_ = std::make_shared<VoAxisRendererFrequencyLog>();
    std::shared_ptr<const VoAxisRenderer> gains_ = std::make_shared<VoAxisRendererVolumedBValues>(-24, 24, 6);
};
