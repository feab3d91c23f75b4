/*
 * Repeats sound through a delay line with feedback. The parameters are read again for each block,
 * so a change applies from the next block on.
 */
#include "audio/plugin/effect_plugin.h"
#include "audio/plugin/parameter_text.h"
#include "plugins/common/delay_line.h"
#include "plugins/common/plugin_entry.h"

namespace {

enum Parameter { kFeedback, kDelay, kParameterCount };

constexpr VoParameterSpec kParameters[] = {
    VoRealParameter(
        "feedback", "Feedback", {0.0, 0.8, 0.4}, VoParameterTextSquaredGain,
        "<name>Feedback</name> determines how much of the signal is returned to the input after the delay "
        "time."),
    VoRealParameter("delay", "Delay", {0.0, 0.5, 0.1}, VoParameterTextTimeMS,
                    "<name>Delay</name> determines how long it takes to pass the signal from the output back "
                    "to the input, thus how long it takes until the sound is played again."),
};
static_assert(std::size(kParameters) == kParameterCount);

/// An effect that repeats sound. Each repetition is softer than the previous one.
class VoDelayAudioEffectPlugin final : public VoAudioEffectPlugin {
public:
    VoDelayAudioEffectPlugin() : VoAudioEffectPlugin(kParameters) {}

protected:
    void SetFormat() override {
        // The line is set up for the longest delay that the parameter allows, so later changes of
        // the delay stay within this length.
        line_.SetFormat(GetChannelCount(), GetSampleRate(), kParameters[kDelay].values.real.maximum);
    }

    void Process(const VoChannels& input, VoChannels output) override {
        // The parameter is the square root of the feedback gain. The initial 0.4 gives a gain of
        // 0.16, and the maximum of 0.8 gives 0.64. The gain stays below 1, so the repetitions fade
        // out.
        const double feedback = GetParameter(kFeedback).GetClampedReal();
        line_.Process(input, output, GetParameter(kDelay).GetClampedReal(),
                      static_cast<float>(feedback * feedback));
    }

    bool IsSilent() const override { return line_.IsSilent(); }
    void Skip(int) override { line_.Skip(); }

private:
    VoDelayLine line_;
};

} // namespace

VO_PLUGIN_ENTRY(Delay, AudioEffect)
