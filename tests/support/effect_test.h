#pragma once

#include "host/library.h"
#include "support/xml_text.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

/// Base of the tests of one effect, which they reach as a host does.
class EffectTest : public testing::Test {
protected:
    using Sound = std::vector<std::vector<float>>;

    explicit EffectTest(const std::string& name)
        : plugin(library.FindEntry("Vo" + name + "AudioEffectPluginInterface")) {}

    /// Sends a sound through the effect in place, in blocks of so many frames.
    Sound Run(Sound sound, int block) {
        const int length = static_cast<int>(sound[0].size());
        for (int start = 0; start < length; start += block) {
            std::vector<float*> channels;
            for (auto& channel : sound)
                channels.push_back(channel.data() + start);
            plugin.Call(kVoProcess, channels.data(), channels.data(), std::min(block, length - start));
        }
        return sound;
    }

    void Load(std::string_view settings) {
        VoXMLItem item = ItemOf(settings);
        plugin.Call(kVoLoadSettings, &item);
    }

    static std::vector<float> MakeImpulse(int frames, int at = 0, float level = 1.0f) {
        std::vector<float> impulse(static_cast<std::size_t>(frames));
        impulse[at] = level;
        return impulse;
    }

    VoHostLibrary library{VO_LIBRARY_PATH};
    VoHostPlugin plugin;
};

/// What a sound must be at one frame.
struct ExpectedSample {
    std::size_t frame;
    float value;
};

inline void ExpectSamples(const std::vector<float>& sound, const std::vector<ExpectedSample>& expected) {
    for (const ExpectedSample& sample : expected)
        EXPECT_NEAR(sound[sample.frame], sample.value, 1e-5) << "frame " << sample.frame;
}
