#pragma once

#include "host/library.h"
#include "support/xml_text.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

/// Base class for the tests of an effect. Each test loads the library and calls the effect like a host.
class EffectTest : public testing::Test {
protected:
    using Sound = std::vector<std::vector<float>>;

    explicit EffectTest(const std::string& name)
        : plugin(library.FindEntryFunction("Vo" + name + "AudioEffectPluginInterface")) {}

    /// Processes a sound in blocks of `blockSize` frames and returns the result.
    Sound Process(Sound sound, int blockSize) {
        const int length = static_cast<int>(sound[0].size());
        for (int start = 0; start < length; start += blockSize) {
            std::vector<float*> channels;
            for (auto& channel : sound)
                channels.push_back(channel.data() + start);
            plugin.Call(kVoProcess, channels.data(), channels.data(), std::min(blockSize, length - start));
        }
        return sound;
    }

    void Load(std::string_view settings) {
        VoXMLItem item = ParseXML(settings);
        plugin.Call(kVoLoadSettings, &item);
    }

    static std::vector<float> MakeImpulse(int frames, int position = 0, float level = 1.0f) {
        std::vector<float> impulse(static_cast<std::size_t>(frames));
        impulse[position] = level;
        return impulse;
    }

    VoHostLibrary library{VO_LIBRARY_PATH};
    VoHostPlugin plugin;
};

struct ExpectedSample {
    std::size_t frame;
    float value;
};

inline void ExpectSamples(const std::vector<float>& sound, const std::vector<ExpectedSample>& expected) {
    for (const ExpectedSample& sample : expected)
        EXPECT_NEAR(sound[sample.frame], sample.value, 1e-5) << "frame " << sample.frame;
}
