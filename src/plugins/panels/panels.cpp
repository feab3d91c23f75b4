/*
 * Picks the panel for a plug-in by its run-time type. The rows of kPanels are unpacked into
 * arguments, and CreatePanel tests one row per recursion step until a cast succeeds or no row
 * remains. A new panel needs its header and a row here, ahead of the row of any base class.
 */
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
struct PanelRow {
    using Panel = PanelClass;
    using Plugin = PluginClass;
};

/// The panel class for each plug-in class. If several rows match, the first one applies.
constexpr std::tuple kPanels = {
    PanelRow<VoWaveShaperPanel, VoWaveShaperAudioEffectPlugin>(),
    PanelRow<VoConvolverPanel, VoConvolverAudioEffectPlugin>(),
    PanelRow<VoGraphicalEqualizerPanel, VoGraphicalEqualizerAudioEffectPlugin>(),
    PanelRow<VoEqualizerPanel, VoEqualizerAudioEffectPlugin>(),
    PanelRow<VoLimiterPanel, VoLimiterAudioEffectPlugin>(),
    PanelRow<VoCompressorPanel, VoCompressorAudioEffectPlugin>(),
    PanelRow<VoAnalyzerPanel, VoAnalyzerAudioEffectPlugin>(),
    PanelRow<VoSamplerPanel, VoSamplerAudioStreamPlugin>(),
    PanelRow<VoMultiSamplerPanel, VoMultiSamplerAudioStreamPlugin>(),
    PanelRow<VoSubSamplePanel, VoSubSampleSynthesizerAudioStreamPlugin>(),
    PanelRow<VoScratcherPanel, VoScratcherAudioStreamPlugin>(),
    PanelRow<VoAutopanPanel, VoAutopanAudioEffectPlugin>(),
    PanelRow<VoModulationPanel, VoModulationPlugin>(),
    PanelRow<VoSynthesizerPanel, VoSynthesizer4NNAudioStreamPlugin>(),
};

// Ends the recursion when no row has matched. It must be declared before the template, which
// couldn't find it otherwise.
std::unique_ptr<VoPluginPanel> CreatePanel(VoPlugin&) {
    return nullptr;
}
template <class First, class... Others>
std::unique_ptr<VoPluginPanel> CreatePanel(VoPlugin& plugin, First, Others... others) {
    // Checks the order of the rows during compilation. For example, VoModulationPlugin before
    // VoAutopanAudioEffectPlugin would fail, and so would the same class twice.
    static_assert((!std::is_base_of_v<typename First::Plugin, typename Others::Plugin> && ...),
                  "A class of plug-ins must stand before its base class.");
    // The cast also accepts derived classes, so the row of VoModulationPlugin serves effects that
    // have no row of their own.
    if (auto* const derived = dynamic_cast<typename First::Plugin*>(&plugin))
        return std::make_unique<typename First::Panel>(*derived);
    return CreatePanel(plugin, others...);
}

} // namespace

std::unique_ptr<VoPluginPanel> VoCreatePluginPanel(VoPlugin& plugin) {
    return std::apply([&](auto... rows) { return CreatePanel(plugin, rows...); }, kPanels);
}
