/*
 * Limits how many allocations may succeed while a plug-in is used, and checks that it works
 * normally once memory is back. The fixture calls the entry function of the plug-in directly; a
 * call that throws sets `hasFailed_` and returns 0, and the tests raise the limit until nothing
 * fails. A second plug-in of the same kind, with the same settings and format, shows how the first
 * one must sound, except where oscillators keep their phase.
 */
#include "host/demonstration/demonstration_sounds.h"
#include "support/allocation_counter.h"
#include "support/test_sounds.h"

// Tests of a host that runs out of memory and continues afterwards.

namespace {

class AnyPluginWithoutMemory : public testing::TestWithParam<VoPluginDescriptor> {
protected:
    VoXMLItem MakeSettings() const {
        AddTestSounds(folder_);
        VoHostPlugin plugin(entry_);
        return VoGetDemonstrationSettings(GetParam(), plugin);
    }

    // Turns an exception into the result 0, so Make returns null if attaching fails. `hasFailed_`
    // stays set through later successful calls until a test clears it.
    std::intptr_t Call(VoPlugin* plugin, std::int32_t command, auto... values) {
        VoServiceArgs args(values...);
        try {
            return entry_(plugin, command, &args);
        } catch (...) { // without memory, the exception may have any type
            hasFailed_ = true;
            return 0;
        }
    }
    VoPlugin* Make() { return reinterpret_cast<VoPlugin*>(Call(nullptr, kVoAttach, 0, 0)); }
    void Load(VoPlugin* plugin) { Call(plugin, kVoLoadSettings, &settings_); }
    void SetFormat(VoPlugin* plugin, int channels, int rate) {
        Call(plugin, GetParam().isInstrument ? kVoSetVoiceFormat : kVoSetEffectFormat, channels, rate);
    }
    void Play(VoPlugin* plugin, Noise& sound) {
        if (GetParam().isInstrument) {
            void* stream = nullptr;
            VoStreamRequest request{0, {}, {0.8, 0.7}, 0.9, 1, &stream};
            Call(plugin, kVoStartVoice, &request);
            Call(plugin, kVoRenderVoice, sound.GetChannels(), kFrames, &stream);
            Call(plugin, kVoEndVoice, &stream);
        } else {
            Call(plugin, kVoProcess, sound.GetChannels(), sound.GetChannels(), kFrames);
            Call(plugin, kVoSkip, 100);
        }
        EXPECT_TRUE(std::isfinite(sound.GetPeak()));
    }
    Noise Play(VoPlugin* plugin, int channels = 2) {
        Noise sound(channels, kFrames);
        Play(plugin, sound);
        return sound;
    }

    static constexpr int kFrames = 3000;
    // The order of the members matters: MakeSettings uses `folder_` and `entry_`, and `entry_`
    // comes from `library_`, so `settings_` must stay below them.
    const SoundFolder folder_;
    VoHostLibrary library_{VO_LIBRARY_PATH};
    const VoPluginEntryFunction entry_ =
        library_.FindEntryFunction(GetParam().GetEntryFunctionName().ToUTF8());
    VoXMLItem settings_ = MakeSettings();
    bool hasFailed_ = false;
};

TEST_P(AnyPluginWithoutMemory, RecoversFromFailedAllocations) {
    // In each round, the first `blocks` allocations succeed. If `isPassing` is true, only the next one fails.
    // Otherwise, all further allocations fail.
    for (const bool isPassing : {true, false})
        for (long blocks = 0;; blocks += 1 + blocks / 50) {
            // The step grows with the count, which keeps the number of rounds low: 49 is followed
            // by 50, then by 52 and 54.
            SCOPED_TRACE(blocks);
            hasFailed_ = false;
            VoPlugin* plugin = nullptr;
            {
                VoXMLItem saved("settings");
                // Allocated before the limit starts, so the buffer doesn't use up any of the
                // allowed allocations.
                Noise sound(2, kFrames);
                const VoAllocationLimit limit(blocks, isPassing);
                plugin = Make();
                if (!plugin)
                    continue;
                Load(plugin);
                SetFormat(plugin, 2, 48000);
                Play(plugin, sound);
                Call(plugin, kVoSaveSettings, &saved);
            }
            // Read now, because the calls below also go through Call and could set the flag again.
            const bool isOver = !hasFailed_;
            VoPlugin* const other = Make();
            for (VoPlugin* const each : {plugin, other}) {
                Load(each);
                SetFormat(each, 2, 48000);
            }
            const Noise sound = Play(plugin), expected = Play(other);
            // The plug-in may have played before and the other one has not, so their oscillators
            // can be at different phases and the sounds needn't match.
            const bool keepsOscillatorPhase =
                reinterpret_cast<VoPluginInfo*>(Call(plugin, kVoDescribe))->generatorCount > 0;
            EXPECT_TRUE(sound == expected || keepsOscillatorPhase);
            Call(plugin, kVoDestroy);
            Call(other, kVoDestroy);
            if (isOver)
                break;
        }
}

TEST_P(AnyPluginWithoutMemory, KeepsTheOldFormatIfSettingANewOneFails) {
    VoPlugin* const plugin = Make();
    VoPlugin* const twin = Make();
    for (VoPlugin* const each : {plugin, twin}) {
        Load(each);
        SetFormat(each, 2, 48000);
        Play(each);
    }
    const auto failToSetFormat = [&](int channels, long blocks) {
        const VoAllocationLimit limit(blocks);
        hasFailed_ = false;
        SetFormat(plugin, channels, 96000);
        return hasFailed_;
    };
    // Each failed attempt must leave the sound in step with the twin's. After the first success
    // the loop ends without comparing, because the formats now differ.
    for (long blocks = 0; failToSetFormat(8, blocks); ++blocks)
        EXPECT_TRUE(Play(plugin) == Play(twin)) << "with " << blocks << " allocations";
    // The format is now 8 channels at 96000, so this asks for fewer channels without allowing a
    // single allocation.
    failToSetFormat(1, 0);
    // The host may send blocks with the new number of channels, although setting the format has failed.
    Play(plugin, 1);
    Call(plugin, kVoDestroy);
    Call(twin, kVoDestroy);
}

INSTANTIATE_TEST_SUITE_P(All, AnyPluginWithoutMemory, testing::ValuesIn(kVoPlugins),
                         [](const auto& test) { return std::string(test.param.shortName); });

} // namespace
