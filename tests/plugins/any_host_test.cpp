/*
 * Drives each effect plug-in as a host would and checks rules that hold whatever the effect does:
 * finite output, no allocations while processing, settings that restore the sound, no clicks.
 * SetUp gives each test a fresh plug-in in `plugin_`. Parameters are written straight into the
 * plug-in's list and take effect with kVoUpdateParameters. Several tests compare the output
 * exactly with that of a `twin`, a second plug-in that reached the same state in another way, so
 * they need `Noise` objects of equal size to start with equal samples.
 */
#include "audio/plugin/parameter_formatter.h"
#include "core/error/exception.h"
#include "host/demonstration/demonstration_sounds.h"
#include "host/plugins.h"
#include "plugins/plugin_table.h"
#include "support/allocation_counter.h"
#include "support/random_host.h"
#include "support/xml_text.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <numbers>

// Tests that every effect must pass.

namespace {

// Returns the largest absolute value: samples from -0.5 to 0.3 give 0.5. The vector must not be
// empty, because minmax needs an element.
float GetPeak(const std::vector<float>& sound) {
    const auto [lowest, highest] = std::ranges::minmax(sound);
    return std::max(-lowest, highest);
}

class AnyEffect : public testing::TestWithParam<VoPluginDescriptor> {
protected:
    void SetUp() override {
        const VoPluginEntryFunction entry =
            library_.FindEntryFunction(GetParam().GetEntryFunctionName().ToUTF8());
        plugin_ = std::make_unique<VoHostPlugin>(entry);
    }

    // Declared before `plugin_` and so destroyed after it, because the plug-in runs code from this
    // library.
    VoHostLibrary library_{VO_LIBRARY_PATH};
    std::unique_ptr<VoHostPlugin> plugin_;
};

TEST_P(AnyEffect, OutputStaysFiniteDuringRandomChanges) {
    const RepeatingThread randomHost([this](std::mt19937& random) {
        RandomizeParameters(*plugin_, random);
        plugin_->Call(kVoUpdateParameters, 0);
        VoXMLItem settings("settings");
        plugin_->Call(kVoSaveSettings, &settings);
        RandomizeSettings(settings, random);
        // Random settings may be rejected. Only a VoException counts as a proper refusal; other
        // types aren't caught here.
        try {
            plugin_->Call(kVoLoadSettings, &settings);
        } catch (const VoException&) {
            // A real host displays the error.
        }
    });
    std::mt19937 random(3);
    for (int round = 0; round < 60; ++round) {
        const int channels = 1 + static_cast<int>(random() % kMaxTestChannels);
        plugin_->Call(kVoSetEffectFormat, channels, PickRandom(kSampleRates, random));
        for (int block = 0; block < 4; ++block) {
            const int frames = PickRandom(kBlockSizes, random);
            Noise sound(channels, frames);
            plugin_->Call(kVoProcess, sound.GetChannels(), sound.GetChannels(), frames);
            plugin_->Call(kVoIsSilent);
            plugin_->Call(kVoGetLatency);
            // Skips regardless of what kVoIsSilent returned, so the effect may have to skip while
            // it still sounds.
            plugin_->Call(kVoSkip, frames);
            EXPECT_TRUE(std::isfinite(sound.GetPeak())) << "round " << round;
        }
    }
}

TEST_P(AnyEffect, ProcessesInPlaceWithoutAllocations) {
    constexpr int kFrames = 30000;
    const VoPluginEntryFunction entry =
        library_.FindEntryFunction(GetParam().GetEntryFunctionName().ToUTF8());
    for (const int block : {64, 512, 10000}) {
        VoHostPlugin plugin(entry), twin(entry);
        plugin.Call(kVoSetEffectFormat, 2, 48000);
        twin.Call(kVoSetEffectFormat, 2, 48000);
        Noise input(2, kFrames), output(2, kFrames), inPlace(2, kFrames);
        for (int start = 0; start < kFrames; start += block) {
            // The last block can be shorter: with 512 frames, 58 blocks cover 29696 of the 30000
            // and 304 are left.
            const int frames = std::min(block, kFrames - start);
            VoServiceArgs args(input.GetChannels(start), output.GetChannels(start), frames);
            {
                const VoAllocationCounter counter;
                plugin.CallWithArgs(101, std::move(args));
                ASSERT_EQ(counter.GetAllocations(), 0);
                ASSERT_EQ(counter.GetOpenedFiles(), 0);
            }
            twin.Call(kVoProcess, inPlace.GetChannels(start), inPlace.GetChannels(start), frames);
        }
        EXPECT_TRUE(output == inPlace);
        // Two silent outputs would be equal too, so the comparison means little without this
        // check.
        EXPECT_GT(output.GetPeak(), 0.0f);
    }
}

TEST_P(AnyEffect, PassesSoundUnchangedBeforeAFormatIsSet) {
    VoHostPlugin twin(library_.FindEntryFunction(GetParam().GetEntryFunctionName().ToUTF8()));
    Noise early(2, 1000), sound(2, 1000), expected(2, 1000);
    plugin_->Call(kVoProcess, early.GetChannels(), early.GetChannels(), 1000);
    plugin_->Call(kVoSkip, 1000);
    // `sound` hasn't been processed yet, so it still shows what `early` held at first.
    EXPECT_TRUE(early == sound);
    // The twin never got the early calls. Equal output means that they left no trace.
    for (const auto& [plugin, noise] : {std::pair(plugin_.get(), &sound), {&twin, &expected}}) {
        plugin->Call(kVoSetEffectFormat, 2, 48000);
        plugin->Call(kVoProcess, noise->GetChannels(), noise->GetChannels(), 1000);
    }
    EXPECT_TRUE(sound == expected);
}

TEST_P(AnyEffect, NewFormatClearsTheSound) {
    VoHostPlugin twin(library_.FindEntryFunction(GetParam().GetEntryFunctionName().ToUTF8()));
    Noise old(2, 20000), sound(2, 20000), expected(2, 20000);
    plugin_->Call(kVoSetEffectFormat, 2, 48000);
    plugin_->Call(kVoProcess, old.GetChannels(), old.GetChannels(), 20000);
    plugin_->Call(kVoSetEffectFormat, 2, 44100);
    twin.Call(kVoSetEffectFormat, 2, 44100);
    // Oscillators keep their phase, so their output differs from that of a new plug-in.
    if (plugin_->GetInfo().generatorCount > 0) {
        // With silent input the phase doesn't matter: anything that comes out would be left from
        // the old sound.
        std::vector<float> silence(20000);
        float* channels[] = {silence.data(), silence.data()};
        plugin_->Call(kVoProcess, channels, channels, 20000);
        EXPECT_LT(GetPeak(silence), 1e-20f);
        return;
    }
    for (const auto& [plugin, noise] : {std::pair(plugin_.get(), &sound), {&twin, &expected}})
        plugin->Call(kVoProcess, noise->GetChannels(), noise->GetChannels(), 20000);
    EXPECT_TRUE(sound == expected);
}

TEST_P(AnyEffect, ContinuesAfterSkippedSilence) {
    VoXMLItem settings = VoGetDemonstrationSettings(GetParam(), *plugin_);
    plugin_->Call(kVoLoadSettings, &settings);
    plugin_->Call(kVoSetEffectFormat, 2, 48000);
    Noise sound(2, 48000);
    plugin_->Call(kVoProcess, sound.GetChannels(), sound.GetChannels(), 48000);
    std::vector<float> silence;
    const auto processSilence = [&] {
        silence.assign(4800, 0.0f);
        float* channels[] = {silence.data(), silence.data()};
        plugin_->Call(kVoProcess, channels, channels, 4800);
    };
    // Ends only when the effect reports silence, so one that never does would hang the test.
    while (plugin_->Call(kVoIsSilent) == 0)
        processSilence();
    // Skips 60 seconds, or 2,880,000 frames. The block after that must stay below 2e-4, about -74
    // dB.
    plugin_->Call(kVoSkip, 60 * 48000);
    processSilence();
    EXPECT_LT(GetPeak(silence), 2e-4f);
}

TEST_P(AnyEffect, RecoversFromNaN) {
    plugin_->Call(kVoSetEffectFormat, 2, 48000);
    std::vector<float> broken(20000, NAN);
    float* channels[] = {broken.data(), broken.data()};
    plugin_->Call(kVoProcess, channels, channels, 20000);
    Noise late(2, 20000), sound(2, 20000);
    // The result of this block isn't checked. It gives the effect 20000 frames, about 0.4 seconds,
    // to get rid of the NaN values.
    plugin_->Call(kVoProcess, late.GetChannels(), late.GetChannels(), 20000);
    plugin_->Call(kVoProcess, sound.GetChannels(), sound.GetChannels(), 20000);
    EXPECT_TRUE(std::isfinite(sound.GetPeak()));
}

TEST_P(AnyEffect, SettingsRestoreTheSound) {
    VoXMLItem initial = ParseXML(R"(
        <settings halfgain="0" amplituderatio="0">
            <graph><Point x="0.1" y="0.9"/><Point x="0.7" y="0.2" c="0.5"/><Point x="3" y="0.6"/></graph>
            <shape value="3.5" EnvelopeDepth="0.25"/><Shape0 value="8"/><Shape1 value="10.25"/>
        </settings>)");
    plugin_->Call(kVoLoadSettings, &initial);
    // Moves real parameters to 30% of their range, rounded to four decimals so that the value
    // survives being saved as text: a range from 0 to 0.7777 gives 0.2333, not 0.23331. Other
    // kinds get 1, apart from kNone and kHeading.
    for (VoParameterDescriptor& parameter : plugin_->GetParameters())
        if (const auto& range = parameter.values.real; parameter.kind == VoParameterKind::kReal)
            parameter.SetReal(std::round(std::lerp(range.minimum, range.maximum, 0.3) * 1e4) / 1e4);
        else if (parameter.kind != VoParameterKind::kNone && parameter.kind != VoParameterKind::kHeading)
            parameter.SetInteger(1);
    plugin_->Call(kVoUpdateParameters, 0);
    VoXMLItem settings("settings"), saved("settings");
    plugin_->Call(kVoSaveSettings, &settings);

    // Knows the state of the first plug-in only from the saved settings, so a value missing from
    // them can show as a difference in the sound.
    VoHostPlugin twin(library_.FindEntryFunction(GetParam().GetEntryFunctionName().ToUTF8()));
    twin.Call(kVoLoadSettings, &settings);
    twin.Call(kVoSaveSettings, &saved);
    EXPECT_EQ(FormatXML(saved), FormatXML(settings));

    Noise sound(2, 10000), expected(2, 10000);
    for (const auto& [plugin, noise] : {std::pair(&twin, &sound), {plugin_.get(), &expected}}) {
        plugin->Call(kVoSetEffectFormat, 2, 48000);
        plugin->Call(kVoProcess, noise->GetChannels(), noise->GetChannels(), 10000);
    }
    EXPECT_TRUE(sound == expected);
}

TEST_P(AnyEffect, UsesAndSavesValidValuesInsteadOfInvalidOnes) {
    const VoPluginEntryFunction entry =
        library_.FindEntryFunction(GetParam().GetEntryFunctionName().ToUTF8());
    for (const double invalidValue : {double{NAN}, double{INFINITY}, double{-INFINITY}}) {
        VoHostPlugin plugin(entry), twin(entry); // `twin` gets the values that replace the invalid ones
        for (std::size_t i = 0; i < plugin.GetParameters().size(); ++i)
            if (VoParameterDescriptor& parameter = plugin.GetParameters()[i];
                parameter.kind == VoParameterKind::kReal) {
                parameter.SetReal(invalidValue);
                // The clamped value is read after the invalid one is written, so it is the
                // replacement that the effect should use by itself. The index fits both plug-ins,
                // as they are of the same kind.
                twin.GetParameters()[i].SetReal(parameter.GetClampedReal());
            }
        Noise sound(2, 10000), expected(2, 10000);
        VoXMLItem settings("settings"), good("settings");
        for (const auto& [made, noise, saved] :
             {std::tuple(&plugin, &sound, &settings), {&twin, &expected, &good}}) {
            made->Call(kVoUpdateParameters, 0);
            made->Call(kVoSaveSettings, saved);
            made->Call(kVoSetEffectFormat, 2, 48000);
            made->Call(kVoProcess, noise->GetChannels(), noise->GetChannels(), 10000);
        }
        EXPECT_TRUE(sound == expected) << invalidValue;
        EXPECT_EQ(FormatXML(settings), FormatXML(good));
        for (const VoParameterDescriptor& parameter : plugin.GetParameters())
            EXPECT_FALSE(parameter.kind == VoParameterKind::kReal && std::isfinite(parameter.GetReal()))
                << "the plug-in must not change the values that the host has written";
    }
}

TEST_P(AnyEffect, ParameterChangesDoNotClick) {
    constexpr int kRate = 48000, kBlock = 64; // shorter than a crossfade
    VoXMLItem settings = VoGetDemonstrationSettings(GetParam(), *plugin_);
    plugin_->Call(kVoLoadSettings, &settings);
    plugin_->Call(kVoSetEffectFormat, 2, kRate);
    int time = 0;
    // The last two samples of the first channel, the older one first. They are kept between calls,
    // so a jump at the border of two blocks is measured too.
    double last[2] = {};
    // Feeds a sine wave that goes on where the last call stopped, and returns the largest second
    // difference of the output. A smooth wave has a small one, about 0.0003 for the input at 220
    // Hz, while a jump of 0.01 alone adds about 0.01. Whole blocks are processed, so `frames`
    // should be a multiple of kBlock; 48000 makes 750 blocks.
    const auto findMaxCurvature = [&](double frequency, int frames) {
        double maxCurvature = 0.0;
        for (const int end = time + frames; time < end; time += kBlock) {
            float sound[2][kBlock];
            for (int i = 0; i < kBlock; ++i)
                for (const int side : {0, 1})
                    sound[side][i] = static_cast<float>(
                        0.4 * std::sin(2 * std::numbers::pi * frequency * (time + i) / kRate + side));
            float* channels[] = {sound[0], sound[1]};
            plugin_->Call(kVoProcess, channels, channels, kBlock);
            for (const double sample : sound[0]) {
                maxCurvature = std::max(maxCurvature, std::abs(sample - 2 * last[1] + last[0]));
                last[0] = std::exchange(last[1], sample);
            }
        }
        return maxCurvature;
    };
    for (const double frequency : {220.0, 1000.0})
        for (VoParameterDescriptor& parameter : plugin_->GetParameters()) {
            if (!VoIsSettable(parameter))
                continue;
            const VoParameterFormatter range(parameter);
            const double initial = parameter.GetValue();
            // The first second is discarded, because it can still contain the switch to this
            // frequency or the reset of the previous parameter. The next one gives the steady
            // curvature to compare with.
            findMaxCurvature(frequency, kRate);
            double before = findMaxCurvature(frequency, kRate);
            // Each change starts where the one before ended: a jump to the middle, a tiny step, 20
            // steps of 0.00225 of the range each, then jumps to the ends and between them.
            const struct {
                double fraction;
                int steps;
            } changes[] = {{0.5, 1}, {0.505, 1}, {0.55, 20}, {0.0, 1}, {1.0, 1}, {0.0, 1}};
            for (const auto& [fraction, steps] : changes) {
                const double from = parameter.GetValue();
                const double to = std::lerp(range.GetMinimum(), range.GetMaximum(), fraction);
                double curvatureWhileChanging = 0.0;
                for (int step = 1; step <= steps; ++step) {
                    parameter.SetValue(std::lerp(from, to, static_cast<double>(step) / steps));
                    plugin_->Call(kVoUpdateParameters, 0);
                    // Only one block passes between two steps, so the next change can arrive while
                    // the crossfade for the last one is still running.
                    curvatureWhileChanging =
                        std::max(curvatureWhileChanging, findMaxCurvature(frequency, kBlock));
                }
                curvatureWhileChanging = std::max(curvatureWhileChanging, findMaxCurvature(frequency, kRate));
                const double after = findMaxCurvature(frequency, kRate);
                // The steady sound may differ before and after the change, so the larger curvature
                // sets the limit: 0.0003 and 0.0005 allow up to 0.0015.
                EXPECT_LE(curvatureWhileChanging, 3 * std::max(before, after))
                    << parameter.identifier.ToUTF8() << " from " << from << " to " << to << " in " << steps
                    << " steps at " << frequency
                    << " Hz: " << curvatureWhileChanging / std::max(before, after);
                before = after;
            }
            // Puts the value back, so the next parameter is tested with the others at their
            // starting values.
            parameter.SetValue(initial);
            plugin_->Call(kVoUpdateParameters, 0);
        }
}

std::vector<VoPluginDescriptor> GetEffects() {
    std::vector<VoPluginDescriptor> effects;
    for (const VoPluginDescriptor& descriptor : kVoPlugins)
        if (!descriptor.isInstrument)
            effects.push_back(descriptor);
    return effects;
}

INSTANTIATE_TEST_SUITE_P(All, AnyEffect, testing::ValuesIn(GetEffects()),
                         [](const auto& test) { return std::string(test.param.shortName); });

} // namespace
