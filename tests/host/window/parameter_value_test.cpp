/*
 * Steps parameters of real plugins up and down and checks their display texts, their limits and
 * the position of zero. The values start at the defaults of a newly created plugin, and each step
 * depends on the value that the previous one has left.
 */
#include "host/window/parameter_value.h"

#include "host/library.h"

#include <gtest/gtest.h>

namespace {

struct ParameterValues : testing::Test {
    VoParameterDescriptor& OpenParameter(const char* plugin, const VoString& parameter) {
        // This destroys the previous plugin, so a parameter returned by an earlier call must not
        // be used any more.
        plugin_ = std::make_unique<VoHostPlugin>(library.FindEntryFunction(plugin));
        return *plugin_->FindParameter(parameter);
    }

    // Declared before the plugin, so that the library outlives it.
    VoHostLibrary library{VO_LIBRARY_PATH};
    std::unique_ptr<VoHostPlugin> plugin_;
};

} // namespace

TEST_F(ParameterValues, ChangeTheirTextWithEachStep) {
    const struct {
        const char* plugin;
        VoString parameter;
        const char* textAfterStepUp;
        const char* textAfterStepsDown; ///< after two steps down from `textAfterStepUp`
    } cases[] = {
        {"VoCompressorAudioEffectPluginInterface", "gain", "0.03 dB", "-0.03 dB"},
        {"VoCompressorAudioEffectPluginInterface", "attack", "11 ms", "9.5 ms"},
        {"VoBandPassAudioEffectPluginInterface", "highfreq", "1003 Hz", "997 Hz"},
        {"VoMultiSamplerAudioStreamPluginInterface", "maxlength", "Unlimited", "19980ms"},
        {"VoPhaserAudioEffectPluginInterface", "delays", "7", "5"},
    };
    for (const auto& [plugin, parameter, textAfterStepUp, textAfterStepsDown] : cases) {
        VoParameterValue value(OpenParameter(plugin, parameter));
        // A step of the gain is 0.025 dB, displayed as 0.03. Two steps down from there pass zero
        // and end at -0.025 dB. The size of a step can depend on the value: the attack rises from
        // 10 to 11 ms, but falls from 10 to 9.5 ms.
        value.Step(1);
        EXPECT_EQ(value.GetDisplayText().ToUTF8(), textAfterStepUp) << textAfterStepUp;
        value.Step(-2);
        EXPECT_EQ(value.GetDisplayText().ToUTF8(), textAfterStepsDown) << textAfterStepUp;
        // So many steps must stop at the maximum, after which another step changes nothing and
        // returns false.
        value.Step(1'000'000);
        EXPECT_EQ(value.GetNormalized(), 1) << textAfterStepUp;
        EXPECT_FALSE(value.Step(1)) << textAfterStepUp;
    }
}

// Steps lead to multiples of 0.025, not to the old value plus 0.025. From 0 dB, 40 steps give 1.
// From 0.9876, the next multiple above is 1. From 1.0123, the first step down gives 1 and the
// other 40 give 0.
TEST_F(ParameterValues, StepToRoundNumbers) {
    VoParameterDescriptor& gain = OpenParameter("VoCompressorAudioEffectPluginInterface", "gain");
    VoParameterValue value(gain);
    value.Step(40);
    EXPECT_EQ(gain.GetReal(), 1);
    gain.SetReal(0.9876);
    value.Step(1);
    EXPECT_EQ(gain.GetReal(), 1);
    gain.SetReal(1.0123);
    value.Step(-41);
    EXPECT_EQ(gain.GetReal(), 0);
}

// The phase difference has its zero in the middle of its range. The rate can't be negative, so it
// has no such position.
TEST_F(ParameterValues, HaveAZeroPositionIfTheyCanBeNegative) {
    EXPECT_EQ(
        VoParameterValue(OpenParameter("VoTremoloAudioEffectPluginInterface", "phasediff")).GetZeroPosition(),
        0.5);
    EXPECT_FALSE(
        VoParameterValue(OpenParameter("VoTremoloAudioEffectPluginInterface", "rate")).GetZeroPosition());
}
