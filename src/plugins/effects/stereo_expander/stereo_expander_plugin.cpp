/*
 * Offers the stereo expander as an effect with six parameters. Changes take two routes:
 * UpdateParameters designs the filters and hands them over under the lock, while depth and delay
 * are read afresh for each block in Process. The expander itself detects differences and
 * crossfades, so nothing here tracks changes. SetFormat prepares the delay line and then redesigns
 * the filters.
 */
#include "audio/plugin/effect_plugin.h"
#include "audio/plugin/parameter_text.h"
#include "plugins/common/plugin_entry.h"
#include "plugins/effects/stereo_expander/stereo_expander.h"

#include <algorithm>
#include <cmath>

namespace {

enum Parameter {
    kDepth,
    kHighPassFrequency,
    kLowPassFrequency,
    kResonance,
    kDelay,
    kDelayDepth,
    kParameterCount
};

// The order must match Parameter. Frequencies are base-10 logarithms of values in Hz, and the
// delay is in seconds, so its default of 0.002 is 2 ms.
const VoParameterSpec kParameters[] = {
    VoRealParameter("depth", "Depth", {-1.0, 1.0, 0.3}, VoParameterTextPercent,
                    "<name>Depth</name> defines how powerful the stereo expansion is."),
    VoRealParameter("highpassfrequency", "High pass frequency",
                    {std::log10(20.0), std::log10(20000.0), std::log10(100.0)}, VoParameterTextFrequencyLog,
                    "<name>High pass frequency</name> defines the lowest frequency that is expanded."),
    VoRealParameter("lowpassfrequency", "Low pass frequency",
                    {std::log10(20.0), std::log10(20000.0), std::log10(10000.0)}, VoParameterTextFrequencyLog,
                    "<name>Low pass frequency</name> defines the highest frequency that is expanded."),
    VoRealParameter("resonance", "Resonance", {0.0, 1.0, 1.0}, VoParameterTextPercent,
                    "<name>Resonance</name> defines filter resonance. Note that 100% means no resonance. "
                    "Small values amplify the cut-off frequencies a lot."),
    VoRealParameter("delay", "Delay", {0.0, 0.01, 0.002}, VoParameterTextTimeMS,
                    "<name>Delay</name> determines expansion delay time. Note that this preserves the "
                    "monophonic content."),
    VoRealParameter("delaydepth", "Delay depth", {0.0, 1.0, 0.0}, VoParameterTextPercent,
                    "<name>Delay depth</name> defines how powerful the delay-based stereo expansion is."),
};
static_assert(std::size(kParameters) == kParameterCount);

/// An effect that makes stereo sound wider or narrower. Sound with another number of channels passes
/// unchanged.
class VoStereoExpanderAudioEffectPlugin final : public VoAudioEffectPlugin {
public:
    VoStereoExpanderAudioEffectPlugin() : VoAudioEffectPlugin(kParameters) { SetThirdStatusByte(); }

    // Designs the filters before taking the lock, so that it is held only for copying them. The
    // new filters take effect when the expander next compares them in Process. Both filters share
    // one resonance value.
    void UpdateParameters() override {
        const double resonance = GetParameter(kResonance).GetClampedReal();
        VoStereoExpander::Filters filters;
        filters.lowPass.DesignLowPass(std::pow(10.0, GetParameter(kLowPassFrequency).GetClampedReal()),
                                      resonance, GetSampleRate());
        filters.highPass.DesignHighPass(std::pow(10.0, GetParameter(kHighPassFrequency).GetClampedReal()),
                                        resonance, GetSampleRate());
        const VoScopedLock lock(GetPluginLock());
        expander_.SetFilters(filters);
    }

protected:
    void SetFormat() override {
        // Allocates for the maximum of the delay parameter. Process converts its clamped value
        // with the same function, so no delay can be longer than the line.
        expander_.SetFormat(GetSampleRate(), ConvertToFrames(kParameters[kDelay].values.real.maximum));
        // The filter coefficients depend on the sample rate, so they must be designed again for
        // the new format.
        UpdateParameters();
    }
    void Clear() override { expander_.Clear(GetSampleRate()); }

    void Process(const VoChannels& input, VoChannels output) override {
        // The expander accesses exactly the channels 0 and 1, so any other channel count must not
        // reach it.
        if (input.GetChannelCount() == 2)
            expander_.Process(input, output,
                              {.depth = GetParameter(kDepth).GetClampedReal(),
                               .delayDepth = static_cast<float>(GetParameter(kDelayDepth).GetClampedReal()),
                               .delay = ConvertToFrames(GetParameter(kDelay).GetClampedReal())});
        else
            input.CopyTo(0, input.GetLength(), output, 0);
    }

    bool IsSilent() const override { return expander_.IsSilent(); }

private:
    // Rounds down: 0.00333 s at 48000 Hz is 159.84, which gives 159 frames. The minimum is 1,
    // because a delay of 0 would read the frame at the write position, which is the oldest one in
    // the line instead of the newest.
    int ConvertToFrames(double seconds) const {
        return std::max(1, static_cast<int>(GetSampleRate() * seconds));
    }

    VoStereoExpander expander_;
};

} // namespace

VO_PLUGIN_ENTRY(StereoExpander, AudioEffect)
