#include "audio/dsp/changing_filters.h"
#include "audio/dsp/resonant_filter.h"
#include "audio/plugin/effect_plugin.h"
#include "audio/plugin/parameter_text.h"
#include "data/xml/item.h"
#include "plugins/common/entry.h"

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

const VoParameterSpec kParameters[] = {
    VoParameterHeading("High-pass filter",
                       "<name>High-pass filter panel</name> contains high-pass filter parameters."),
    VoSwitchParameter("highenable", "Enable", true,
                      "<name>Enable button</name> enables/disables the filter."),
    VoRealParameter("highfreq", "Frequency", {std::log10(20.0), std::log10(20000.0), std::log10(1000.0)},
                    VoParameterTextFrequencyLog, "<name>Frequency</name> defines filter cut-off frequency."),
    VoRealParameter("highresonance", "Resonance", {0.0, 1.0, 0.5}, VoParameterTextPercent,
                    "<name>Resonance</name> defines resonance of the filter."),
    VoParameterHeading("Low-pass filter",
                       "<name>Low-pass filter panel</name> contains low-pass filter parameters."),
    VoSwitchParameter("lowenable", "Enable", true, "<name>Enable button</name> enables/disables the filter."),
    VoRealParameter("lowfreq", "Frequency", {std::log10(20.0), std::log10(20000.0), std::log10(2000.0)},
                    VoParameterTextFrequencyLog, "<name>Frequency</name> defines filter cut-off frequency."),
    VoRealParameter("lowresonance", "Resonance", {0.0, 1.0, 0.5}, VoParameterTextPercent,
                    "<name>Resonance</name> defines resonance of the filter."),
};
static_assert(std::size(kParameters) == kParameterCount);

/// Passes the sound between two frequencies.
class VoBandPassAudioEffectPlugin final : public VoAudioEffectPlugin {
public:
    VoBandPassAudioEffectPlugin() : VoAudioEffectPlugin(kParameters) {}

    void UpdateParameters() override {
        VoResonantFilter low, high;
        low.DesignLowPass(std::pow(10.0, GetParameter(kLowFrequency).GetLimitedReal()),
                          GetParameter(kLowResonance).GetLimitedReal(), GetSampleRate());
        high.DesignHighPass(std::pow(10.0, GetParameter(kHighFrequency).GetLimitedReal()),
                            GetParameter(kHighResonance).GetLimitedReal(), GetSampleRate());
        const VoScopedLock lock(GetLock());
        lowPass_ = low;
        highPass_ = high;
    }

    void SaveSettings(VoXMLItem& settings) const override {
        settings.RemoveAttributes("parameterhighres");
        settings.RemoveAttributes("parameterlowres");
        VoPlugin::SaveSettings(settings);
    }

    void LoadSettings(const VoXMLItem& settings) override {
        VoXMLItem current(settings);
        // Older settings hold the complement of each resonance.
        if (settings.FindAttribute("parameterhighres"))
            current.SetNumber("parameterhighresonance", 1.0 - settings.GetNumber("parameterhighres", 0.0));
        if (settings.FindAttribute("parameterlowres"))
            current.SetNumber("parameterlowresonance", 1.0 - settings.GetNumber("parameterlowres", 0.0));
        VoPlugin::LoadSettings(current);
    }

protected:
    void Clear() override { filters_.Clear(GetSampleRate()); }

    void Process(const VoChannels& input, VoChannels output) override {
        input.CopyTo(0, input.GetLength(), output, 0);
        const auto use = [&](Parameter enable, const VoResonantFilter& filter) {
            return GetParameter(enable).IsOn() ? std::optional(filter) : std::nullopt;
        };
        filters_.Set({use(kLowEnable, lowPass_), use(kHighEnable, highPass_)});
        filters_.Process(output);
    }

private:
    VoResonantFilter lowPass_, highPass_;
    VoChangingFilters<VoResonantFilter, 2> filters_;
};

} // namespace

VO_PLUGIN_ENTRY(BandPass, AudioEffect)
