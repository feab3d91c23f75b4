/*
 * Filters sound with a resonant low-pass and a resonant high-pass filter, each of which can be
 * switched off. `UpdateParameters` designs both filters, and `Process` hands the enabled ones to a
 * crossfading chain that filters the output in place. Settings in an older format are converted
 * when they are loaded.
 */
#include "audio/dsp/crossfading_filter_chain.h"
#include "audio/dsp/resonant_filter.h"
#include "audio/plugin/effect_plugin.h"
#include "audio/plugin/parameter_text.h"
#include "data/xml/item.h"
#include "plugins/common/plugin_entry.h"

#include <cmath>

namespace {

enum Parameter {
    kHighHeading,
    kHighEnable,
    kHighFrequency,
    kHighResonance,
    kLowHeading,
    kLowEnable,
    kLowFrequency,
    kLowResonance,
    kParameterCount
};

// Frequencies are stored as base-10 logarithms: the high-pass default of 3.0 means 1000 Hz. The
// order must match `Parameter`, because the assertion below checks only the number of entries.
const VoParameterSpec kParameters[] = {
    VoHeadingParameter("High-pass filter",
                       "<name>High-pass filter panel</name> contains high-pass filter parameters."),
    VoSwitchParameter("highenable", "Enable", true,
                      "<name>Enable button</name> enables/disables the filter."),
    VoRealParameter("highfreq", "Frequency", {std::log10(20.0), std::log10(20000.0), std::log10(1000.0)},
                    VoParameterTextFrequencyLog, "<name>Frequency</name> defines filter cut-off frequency."),
    VoRealParameter("highresonance", "Resonance", {0.0, 1.0, 0.5}, VoParameterTextPercent,
                    "<name>Resonance</name> defines resonance of the filter. Note that 100% means no "
                    "resonance. Smaller values amplify the cut-off frequency, by 34dB at 0%."),
    VoHeadingParameter("Low-pass filter",
                       "<name>Low-pass filter panel</name> contains low-pass filter parameters."),
    VoSwitchParameter("lowenable", "Enable", true, "<name>Enable button</name> enables/disables the filter."),
    VoRealParameter("lowfreq", "Frequency", {std::log10(20.0), std::log10(20000.0), std::log10(2000.0)},
                    VoParameterTextFrequencyLog, "<name>Frequency</name> defines filter cut-off frequency."),
    VoRealParameter("lowresonance", "Resonance", {0.0, 1.0, 0.5}, VoParameterTextPercent,
                    "<name>Resonance</name> defines resonance of the filter. Note that 100% means no "
                    "resonance. Smaller values amplify the cut-off frequency, by 20dB at 0%."),
};
static_assert(std::size(kParameters) == kParameterCount);

/// An effect with a high-pass and a low-pass filter, so that only the frequencies between them pass.
class VoBandPassAudioEffectPlugin final : public VoAudioEffectPlugin {
public:
    VoBandPassAudioEffectPlugin() : VoAudioEffectPlugin(kParameters) {}

    void UpdateParameters() override {
        // Design both filters in local variables first, so that the lock is held only while they
        // are copied.
        VoResonantFilter low, high;
        low.DesignLowPass(std::pow(10.0, GetParameter(kLowFrequency).GetClampedReal()),
                          GetParameter(kLowResonance).GetClampedReal(), GetSampleRate());
        high.DesignHighPass(std::pow(10.0, GetParameter(kHighFrequency).GetClampedReal()),
                            GetParameter(kHighResonance).GetClampedReal(), GetSampleRate());
        const VoScopedLock lock(GetPluginLock());
        lowPass_ = low;
        highPass_ = high;
    }

    // `LoadSettings` prefers the old attributes. If one stayed in the item, it would override the
    // current value at the next load.
    void SaveSettings(VoXMLItem& settings) const override {
        settings.RemoveAttributes("parameterhighres");
        settings.RemoveAttributes("parameterlowres");
        VoPlugin::SaveSettings(settings);
    }

    void LoadSettings(const VoXMLItem& settings) override {
        // Convert in a copy, because `settings` is const. An old value of 0.3 becomes 0.7, which
        // replaces the current attribute if both exist.
        VoXMLItem current(settings);
        // Older settings store `1 - resonance`, in attributes with other names.
        if (settings.FindAttribute("parameterhighres"))
            current.SetNumber("parameterhighresonance", 1.0 - settings.GetNumber("parameterhighres", 0.0));
        if (settings.FindAttribute("parameterlowres"))
            current.SetNumber("parameterlowresonance", 1.0 - settings.GetNumber("parameterlowres", 0.0));
        VoPlugin::LoadSettings(current);
    }

protected:
    // Resets only the chain. The designs in `lowPass_` and `highPass_` are kept for the next
    // block.
    void Clear() override { filters_.Reset(GetSampleRate()); }

    void Process(const VoChannels& input, VoChannels output) override {
        // The chain works in place, so the output must contain the input first.
        input.CopyTo(0, input.GetLength(), output, 0);
        const auto getFilterIfEnabled = [&](Parameter enable, const VoResonantFilter& filter) {
            return GetParameter(enable).IsOn() ? std::optional(filter) : std::nullopt;
        };
        // Passing the filters for each block brings new designs and switch changes into the chain.
        // A disabled filter becomes an empty entry, so the low-pass filter keeps the first place
        // and the high-pass filter the second.
        filters_.SetFilters(
            {getFilterIfEnabled(kLowEnable, lowPass_), getFilterIfEnabled(kHighEnable, highPass_)});
        filters_.Process(output);
    }

private:
    // Both designs are updated even while a filter is disabled, so switching it on needs no new
    // design.
    VoResonantFilter lowPass_, highPass_;
    VoCrossfadingFilterChain<VoResonantFilter, 2> filters_;
};

} // namespace

VO_PLUGIN_ENTRY(BandPass, AudioEffect)
