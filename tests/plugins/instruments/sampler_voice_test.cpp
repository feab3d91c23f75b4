/*
 * Tests VoSamplerVoice directly, without a plugin or a host. A voice gets a shared ramp, a
 * playhead and a gain; the playhead combines the start position, the step per output frame, the
 * length of the sound and the volume curve. Since the ramp has its position as its value, an
 * expected sample is position * volume * gain.
 */
#include "plugins/instruments/sampler/sampler_voice.h"

#include "core/error/exception.h"

#include <gtest/gtest.h>

#include <limits>
#include <vector>

namespace {

constexpr int kFrames = 1000;

std::shared_ptr<const VoSampleBuffer> MakeRamp() {
    auto sound = std::make_shared<VoSampleBuffer>();
    sound->Allocate(1, kFrames);
    for (int i = 0; i < kFrames; ++i)
        (*sound)[0][i] = static_cast<float>(i);
    return sound;
}

VoEnvelopeData MakeCurve(std::initializer_list<VoEnvelopePoint> points) {
    VoEnvelopeData curve;
    curve.points = points;
    return curve;
}

TEST(SamplerVoice, PlaysUntilTheSoundEndsOrStaysSilent) {
    // In "delayed", frame 150 plays position 50 and gives 25. In "ending early", frame 250 has the
    // volume 0.25, halfway between 0.5 and 0, which gives 250 * 0.25 * 0.5 = 31.25.
    const struct {
        const char* name;
        VoEnvelopeData volume;
        double position, step;
        int length;        ///< in frames of the output
        std::size_t frame; ///< frame of the output to check
        float expected;    ///< expected sample in this frame, with a gain of 0.5
    } cases[] = {
        {"level", MakeCurve({{.x = 0, .y = 1}, {.x = 1, .y = 1}}), 0, 1, 1000, 999, 499.5F},
        {"without points", MakeCurve({}), 0, 1, 1000, 999, 499.5F},
        {"delayed", MakeCurve({}), -100, 1, 1100, 150, 25},
        {"an octave up", MakeCurve({}), 0, 2, 500, 100, 100},
        {"fading in", MakeCurve({{.x = 0, .y = 0}, {.x = 1, .y = 1}}), 0, 1, 1000, 500, 125},
        {"fading in, an octave down", MakeCurve({{.x = 0, .y = 0}, {.x = 1, .y = 1}}), 0, 0.5, 2000, 1000,
         125},
        {"ending early", MakeCurve({{.x = 0, .y = 0.5}, {.x = 0.5, .y = 0}, {.x = 1, .y = 0}}), 0, 1, 500,
         250, 31.25},
        {"ending early, with a smooth curve between the last points",
         MakeCurve(
             {{.x = 0, .y = 1}, {.x = 0.5, .y = 0, .type = VoEnvelopeType::kSmooth1}, {.x = 1, .y = 0}}),
         0, 1, 500, 250, 62.5F},
        {"starting after the end", MakeCurve({}), 2000, 1, 1, 0, 0},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        VoSamplerVoice voice(MakeRamp(), VoPlayhead(c.position, c.step, kFrames, c.volume), 0.5F);
        std::vector<float> output;
        // Single frames give the exact length, because Render() returns false together with the
        // last frame. The limit stops a voice that would not end.
        for (bool sounds = true; sounds && output.size() < 10000;) {
            // The pointer is valid only until the vector grows again. The -1 would reveal a frame
            // that was not written.
            float* channel = &output.emplace_back(-1.0F);
            sounds = voice.Render(VoChannels(&channel, 1, 1));
        }
        ASSERT_EQ(std::ssize(output), c.length);
        EXPECT_NEAR(output[c.frame], c.expected, 1e-4);
    }
}

TEST(SamplerVoice, StaysSilentAfterItsLastPointAboveZero) {
    const VoEnvelopeData volume =
        MakeCurve({{.x = 0, .y = 1}, {.x = 0.5, .y = 0, .type = VoEnvelopeType::kSmooth1}, {.x = 1, .y = 0}});
    VoSamplerVoice voice(MakeRamp(), VoPlayhead(0, 1, kFrames, volume), 1);
    VoSampleBuffer output;
    output.Allocate(1, kFrames);
    // The curve reaches 0 in the middle of this block, and the rest must still be filled with
    // silence.
    EXPECT_FALSE(voice.Render(output));
    EXPECT_TRUE(output.GetBlock(500, 500).IsSilent(0));
}

} // namespace
