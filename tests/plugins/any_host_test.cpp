#include "audio/library/plugin_table.h"
#include "data/xml/item.h"
#include "host/library.h"
#include "support/allocation_counter.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

// What every effect must bear from any host.

namespace {

/// Channels of noise with buffers of their own.
class Sound {
public:
    Sound(int channels, int frames) : samples_(static_cast<std::size_t>(channels)) {
        std::mt19937 random(1);
        std::uniform_real_distribution<float> level(-0.5f, 0.5f);
        for (auto& channel : samples_) {
            for (int i = 0; i < frames; ++i)
                channel.push_back(level(random));
            pointers_.push_back(channel.data());
        }
    }

    float** GetChannels(int start = 0) {
        for (std::size_t i = 0; i < samples_.size(); ++i)
            pointers_[i] = samples_[i].data() + start;
        return pointers_.data();
    }
    float GetPeak(int frames) const {
        float peak = 0.0f;
        for (const auto& channel : samples_)
            for (int i = 0; i < frames; ++i)
                peak = std::isfinite(channel[static_cast<std::size_t>(i)])
                           ? std::max(peak, std::fabs(channel[static_cast<std::size_t>(i)]))
                           : INFINITY;
        return peak;
    }
    bool operator==(const Sound& other) const { return samples_ == other.samples_; }

private:
    std::vector<std::vector<float>> samples_;
    std::vector<float*> pointers_;
};

class AnyEffect : public testing::TestWithParam<VoPluginListing> {
protected:
    void SetUp() override {
        const VoPluginEntryFunction entry = library_.FindEntry(GetParam().GetEntryFunction().ToUTF8());
        ASSERT_NE(entry, nullptr);
        plugin_ = std::make_unique<VoHostPlugin>(entry);
    }

    std::string Save() {
        VoXMLItem settings("settings");
        plugin_->Call(11, &settings);
        std::string text;
        for (const VoAttribute& attribute : settings.GetAttributes())
            text += attribute.name.ToUTF8() + "=" + attribute.value.ToUTF8() + "\n";
        return text;
    }

    VoHostLibrary library_{VO_LIBRARY_PATH};
    std::unique_ptr<VoHostPlugin> plugin_;
};

TEST_P(AnyEffect, StaysFiniteWhateverTheHostDoes) {
    constexpr int kRates[] = {8000, 22050, 44100, 96000, 192000};
    constexpr int kBlocks[] = {1, 2, 31, 64, 512, 3000, 10000};
    std::atomic<bool> isDone = false;
    std::thread meddler([&] {
        std::mt19937 random(2);
        const double odd[] = {0.0, -1.0, 1.0, 1e30, -1e30, std::nan(""), INFINITY, 0.5, 20000.0};
        while (!isDone) {
            for (VoParameterDescriptor& parameter : plugin_->GetParameters()) {
                const double value = odd[random() % std::size(odd)];
                if (parameter.kind == VoParameterKind::kReal)
                    parameter.SetReal(random() % 2 ? value
                                                   : std::lerp(parameter.values.real.minimum,
                                                               parameter.values.real.maximum,
                                                               (random() % 101) * 0.01));
                else if (parameter.kind != VoParameterKind::kNone &&
                         parameter.kind != VoParameterKind::kHeading)
                    parameter.SetInteger(static_cast<std::int32_t>(random() % 3 ? random() % 12 : random()));
            }
            plugin_->Call(4, 0);
            VoXMLItem settings("settings");
            plugin_->Call(11, &settings);
            plugin_->Call(12, &settings);
            std::this_thread::yield();
        }
    });
    std::mt19937 random(3);
    for (int round = 0; round < 60; ++round) {
        const int channels = 1 + static_cast<int>(random() % 10);
        plugin_->Call(100, channels, kRates[random() % std::size(kRates)]);
        for (int block = 0; block < 4; ++block) {
            const int frames = kBlocks[random() % std::size(kBlocks)];
            Sound sound(channels, frames);
            plugin_->Call(101, sound.GetChannels(), sound.GetChannels(), frames);
            plugin_->Call(102);
            plugin_->Call(103);
            plugin_->Call(104, frames);
            EXPECT_TRUE(std::isfinite(sound.GetPeak(frames))) << "round " << round;
        }
    }
    isDone = true;
    meddler.join();
}

TEST_P(AnyEffect, ProcessesWithoutTheHeapAndInPlaceAsApart) {
    constexpr int kFrames = 30000;
    const VoPluginEntryFunction entry = library_.FindEntry(GetParam().GetEntryFunction().ToUTF8());
    for (const int block : {64, 512, 10000}) {
        VoHostPlugin plugin(entry), twin(entry);
        plugin.Call(100, 2, 48000);
        twin.Call(100, 2, 48000);
        Sound input(2, kFrames), output(2, kFrames), inPlace(2, kFrames);
        for (int start = 0; start < kFrames; start += block) {
            const int frames = std::min(block, kFrames - start);
            VoServiceArgs args(input.GetChannels(start), output.GetChannels(start), frames);
            {
                const VoAllocationCounter counter;
                plugin.CallWith(101, std::move(args));
                ASSERT_EQ(counter.GetAllocations(), 0);
                ASSERT_EQ(counter.GetOpenedFiles(), 0);
            }
            twin.Call(101, inPlace.GetChannels(start), inPlace.GetChannels(start), frames);
        }
        EXPECT_TRUE(output == inPlace);
        EXPECT_GT(output.GetPeak(kFrames), 0.0f);
    }
}

TEST_P(AnyEffect, SavesWhatItLoads) {
    const std::string initial = Save();
    VoXMLItem settings("settings");
    plugin_->Call(11, &settings);
    for (VoParameterDescriptor& parameter : plugin_->GetParameters())
        if (parameter.kind == VoParameterKind::kReal)
            parameter.SetReal(parameter.values.real.maximum);
    plugin_->Call(12, &settings);
    EXPECT_EQ(Save(), initial);
    VoXMLItem empty("settings");
    plugin_->Call(12, &empty);
    Save();
}

std::vector<VoPluginListing> GetEffects() {
    constexpr std::string_view kNames[] = {
        "Delay",
        "BandPass",
        "StereoExpander",
        "Equalizer",
    };
    std::vector<VoPluginListing> effects;
    for (const VoPluginListing& listing : kVoPlugins)
        if (std::find(std::begin(kNames), std::end(kNames), listing.shortName) != std::end(kNames))
            effects.push_back(listing);
    return effects;
}

INSTANTIATE_TEST_SUITE_P(All, AnyEffect, testing::ValuesIn(GetEffects()),
                         [](const auto& test) { return std::string(test.param.shortName); });

} // namespace
