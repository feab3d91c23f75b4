/*
 * Finds the panel class that belongs to a plug-in and creates the panel. The pairs stand in one
 * table of types, which is walked at run time with a `dynamic_cast` for each row until one fits.
 * To support another plug-in, add its header and a row.
 */
#include "plugins/editors/panels.h"

#include "plugins/editors/analyzer_editor.h"
#include "plugins/editors/compressor_editor.h"
#include "plugins/editors/curve_editor.h"
#include "plugins/editors/equalizer_editor.h"
#include "plugins/editors/limiter_editor.h"
#include "plugins/editors/modulation_editor.h"
#include "plugins/editors/multisampler_editor.h"
#include "plugins/editors/sampler_editor.h"
#include "plugins/editors/scratcher_editor.h"
#include "plugins/editors/subsample_editor.h"
#include "plugins/editors/synthesizer_editor.h"

#include <tuple>

namespace {

// Carries two types and no data, so that a row can be passed as an ordinary argument.
template <class PanelClass, class PluginClass>
struct Row {
    using Panel = PanelClass;
    using Plugin = PluginClass;
};

/// The first row that fits counts.
constexpr std::tuple kPanels = {
    Row<VoWaveShaperEditor, VoWaveShaperAudioEffectPlugin>(),
    Row<VoConvolverEditor, VoConvolverAudioEffectPlugin>(),
    Row<VoGraphicalEqualizerEditor, VoGraphicalEqualizerAudioEffectPlugin>(),
    Row<VoEqualizerEditor, VoEqualizerAudioEffectPlugin>(),
    Row<VoLimiterEditor, VoLimiterAudioEffectPlugin>(),
    Row<VoCompressorEditor, VoCompressorAudioEffectPlugin>(),
    Row<VoAnalyzerEditor, VoAnalyzerAudioEffectPlugin>(),
    Row<VoSamplerEditor, VoSamplerAudioStreamPlugin>(),
    Row<VoMultiSamplerEditor, VoMultiSamplerAudioStreamPlugin>(),
    Row<VoSubSampleEditor, VoSubSampleSynthesizerAudioStreamPlugin>(),
    Row<VoScratcherEditor, VoScratcherAudioStreamPlugin>(),
    Row<VoAutopanEditor, VoAutopanAudioEffectPlugin>(),
    Row<VoModulationEditor, VoModulationPlugin>(),
    Row<VoSynthesizerEditor, VoSynthesizer4NNAudioStreamPlugin>(),
};

// Ends the recursion when no row is left. It must be declared before the template, whose last step
// calls it.
std::unique_ptr<VoPluginPanel> MakePanel(VoPlugin&) {
    return nullptr;
}
template <class First, class... Others>
std::unique_ptr<VoPluginPanel> MakePanel(VoPlugin& plugin, First, Others... others) {
    // The autopan row, for example, must precede the one for `VoModulationPlugin`: the cast to the
    // base would succeed for an autopan too and give it the general panel. A plug-in class listed
    // twice also fails here, since `std::is_base_of` holds for a class and itself.
    static_assert((!std::is_base_of_v<typename First::Plugin, typename Others::Plugin> && ...),
                  "A class of plug-ins must stand before its base class.");
    if (auto* const own = dynamic_cast<typename First::Plugin*>(&plugin))
        return std::make_unique<typename First::Panel>(*own);
    return MakePanel(plugin, others...);
}

} // namespace

// Returns null if no row fits, so callers must be ready for a plug-in without a panel.
std::unique_ptr<VoPluginPanel> VoMakePluginPanel(VoPlugin& plugin) {
    return std::apply([&](auto... rows) { return MakePanel(plugin, rows...); }, kPanels);
}
