#include "plugins/panels/panels.h"

#include "plugins/panels/analyzer_panel.h"
#include "plugins/panels/compressor_panel.h"
#include "plugins/panels/convolver_panel.h"
#include "plugins/panels/equalizer_panel.h"
#include "plugins/panels/graphical_equalizer_panel.h"
#include "plugins/panels/limiter_panel.h"
#include "plugins/panels/modulation_panel.h"
#include "plugins/panels/multisampler_panel.h"
#include "plugins/panels/sampler_panel.h"
#include "plugins/panels/scratcher_panel.h"
#include "plugins/panels/subsample_panel.h"
#include "plugins/panels/synthesizer_panel.h"
#include "plugins/panels/wave_shaper_panel.h"

#include <tuple>

namespace {

template <class PanelClass, class PluginClass>
struct Row {
    using Panel = PanelClass;
    using Plugin = PluginClass;
};

/// The first row that fits counts.
constexpr std::tuple kPanels = {
    Row<VoWaveShaperPanel, VoWaveShaperAudioEffectPlugin>(),
    Row<VoConvolverPanel, VoConvolverAudioEffectPlugin>(),
    Row<VoGraphicalEqualizerPanel, VoGraphicalEqualizerAudioEffectPlugin>(),
    Row<VoEqualizerPanel, VoEqualizerAudioEffectPlugin>(),
    Row<VoLimiterPanel, VoLimiterAudioEffectPlugin>(),
    Row<VoCompressorPanel, VoCompressorAudioEffectPlugin>(),
    Row<VoAnalyzerPanel, VoAnalyzerAudioEffectPlugin>(),
    Row<VoSamplerPanel, VoSamplerAudioStreamPlugin>(),
    Row<VoMultiSamplerPanel, VoMultiSamplerAudioStreamPlugin>(),
    Row<VoSubSamplePanel, VoSubSampleSynthesizerAudioStreamPlugin>(),
    Row<VoScratcherPanel, VoScratcherAudioStreamPlugin>(),
    Row<VoAutopanPanel, VoAutopanAudioEffectPlugin>(),
    Row<VoModulationPanel, VoModulationPlugin>(),
    Row<VoSynthesizerPanel, VoSynthesizer4NNAudioStreamPlugin>(),
};

std::unique_ptr<VoPluginPanel> MakePanel(VoPlugin&) {
    return nullptr;
}
template <class First, class... Others>
std::unique_ptr<VoPluginPanel> MakePanel(VoPlugin& plugin, First, Others... others) {
    static_assert((!std::is_base_of_v<typename First::Plugin, typename Others::Plugin> && ...),
                  "A class of plug-ins must stand before its base class.");
    if (auto* const own = dynamic_cast<typename First::Plugin*>(&plugin))
        return std::make_unique<typename First::Panel>(*own);
    return MakePanel(plugin, others...);
}

} // namespace

std::unique_ptr<VoPluginPanel> VoMakePluginPanel(VoPlugin& plugin) {
    return std::apply([&](auto... rows) { return MakePanel(plugin, rows...); }, kPanels);
}
