#include "host/demonstration/demonstration_sounds.h"
#include "support/allocation_counter.h"
#include "support/any_sounds.h"

// A host that runs out of memory, and goes on all the same.

namespace {

class AnyPluginWithoutMemory : public testing::TestWithParam<VoPluginListing> {
protected:
    VoXMLItem MakeSettings() const {
        AddAnySounds(folder_);
        VoHostPlugin plugin(entry_);
        return VoGetAudibleSettings(GetParam(), plugin);
    }

    std::intptr_t Call(VoPlugin* plugin, std::int32_t command, auto... values) {
        VoServiceArgs args(values...);
        try {
            return entry_(plugin, command, &args);
        } catch (...) { // there may be no memory for a good one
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
    const SoundFolder folder_;
    VoHostLibrary library_{VO_LIBRARY_PATH};
    const VoPluginEntryFunction entry_ = library_.FindEntry(GetParam().GetEntryFunction().ToUTF8());
    VoXMLItem settings_ = MakeSettings();
    bool hasFailed_ = false;
};

TEST_P(AnyPluginWithoutMemory, IsAsGoodAsNewWhenThereIsSomeAgain) {
    // One block after the other is the one that fails, and then the first of all that do.
    for (const bool isPassing : {true, false})
        for (long blocks = 0;; blocks += 1 + blocks / 50) {
            SCOPED_TRACE(blocks);
            hasFailed_ = false;
            VoPlugin* plugin = nullptr;
            {
                VoXMLItem saved("settings");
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
            const bool isOver = !hasFailed_;
            VoPlugin* const other = Make();
            for (VoPlugin* const each : {plugin, other}) {
                Load(each);
                SetFormat(each, 2, 48000);
            }
            const Noise sound = Play(plugin), expected = Play(other);
            const bool wavesGoOn =
                reinterpret_cast<VoPluginInfo*>(Call(plugin, kVoDescribe))->generatorCount > 0;
            EXPECT_TRUE(sound == expected || wavesGoOn);
            Call(plugin, kVoDestroy);
            Call(other, kVoDestroy);
            if (isOver)
                break;
        }
}

TEST_P(AnyPluginWithoutMemory, GoesOnInTheFormatThatItHas) {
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
    for (long blocks = 0; failToSetFormat(8, blocks); ++blocks)
        EXPECT_TRUE(Play(plugin) == Play(twin)) << "after " << blocks << " blocks";
    failToSetFormat(1, 0);
    Play(plugin, 1); // as if nothing had failed
    Call(plugin, kVoDestroy);
    Call(twin, kVoDestroy);
}

INSTANTIATE_TEST_SUITE_P(All, AnyPluginWithoutMemory, testing::ValuesIn(kVoPlugins),
                         [](const auto& test) { return std::string(test.param.shortName); });

} // namespace
