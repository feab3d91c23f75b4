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

namespace {

/// Null when the plug-in is of another class.
template <class Panel, class Plugin>
std::unique_ptr<VoPluginPanel> MakePanel(VoPlugin& plugin) {
    auto* const own = dynamic_cast<Plugin*>(&plugin);
    return own ? std::make_unique<Panel>(*own) : nullptr;
}

constexpr VoPluginPanelFactory kPanels[] = {
    MakePanel<VoWaveShaperEditor, VoWaveShaperAudioEffectPlugin>,
    MakePanel<VoConvolverEditor, VoConvolverAudioEffectPlugin>,
    MakePanel<VoGraphicalEqualizerEditor, VoGraphicalEqualizerAudioEffectPlugin>,
    MakePanel<VoEqualizerEditor, VoEqualizerAudioEffectPlugin>,
    MakePanel<VoLimiterEditor, VoLimiterAudioEffectPlugin>,
    MakePanel<VoCompressorEditor, VoCompressorAudioEffectPlugin>,
    MakePanel<VoAnalyzerEditor, VoAnalyzerAudioEffectPlugin>,
    MakePanel<VoSamplerEditor, VoSamplerAudioStreamPlugin>,
    MakePanel<VoMultiSamplerEditor, VoMultiSamplerAudioStreamPlugin>,
    MakePanel<VoSubSampleEditor, VoSubSampleSynthesizerAudioStreamPlugin>,
    MakePanel<VoScratcherEditor, VoScratcherAudioStreamPlugin>,
    MakePanel<VoAutopanEditor, VoAutopanAudioEffectPlugin>,
    MakePanel<VoModulationEditor, VoModulationPlugin>,
    MakePanel<VoSynthesizerEditor, VoSynthesizer4NNAudioStreamPlugin>,
};

} // namespace

std::unique_ptr<VoPluginPanel> VoMakePluginPanel(VoPlugin& plugin) {
    for (const VoPluginPanelFactory make : kPanels)
        if (auto panel = make(plugin))
            return panel;
    return nullptr;
}
