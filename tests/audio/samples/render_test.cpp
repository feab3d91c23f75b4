/*
 * Compares VoRenderSampleToChannels and VoMixSampleToChannels with a simple calculation of each
 * output frame. ReadSound computes one value of the source, and GetExpected applies gain, envelope
 * and panning to it. The first test renders each case in blocks of several sizes and passes the
 * position from one block to the next. The second test uses extreme positions and steps, for which
 * the output must be silent.
 */
#include "audio/samples/render.h"

#include "audio/envelope/envelope_computer.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

constexpr int kFrames = 1000;

VoSampleBuffer MakeSound(int channelCount, int frames) {
    VoSampleBuffer sound;
    sound.Allocate(channelCount, frames);
    // The channels differ in phase, so that a mix-up between them is noticed.
    for (int channel = 0; channel < channelCount; ++channel)
        for (int i = 0; i < frames; ++i)
            sound[channel][i] = static_cast<float>(std::sin(0.3 * i + channel));
    return sound;
}

/// Creates an envelope that falls from 1 to 0 over the length of the sound.
VoEnvelopeComputer MakeFade(int frames) {
    VoEnvelopeData data;
    data.AddEndPoints(1, 0);
    data.ScaleX(frames);
    return VoEnvelopeComputer(data);
}

struct Case {
    const char* name;
    int outputs;
    int inputs;
    // The position in the sound, in frames, that belongs to the first output frame. A negative one
    // delays the sound: -10 with a step of 1 gives ten silent frames.
    double position;
    // The number of sound frames per output frame.
    double step;
    float pan = 0;
    bool hasEnvelope = false;
};

double ReadSound(const Case& c, const VoSampleBuffer& sound, int channel, double x) {
    const auto sample = [&](double frame) {
        // Output channels beyond the inputs start over: with two inputs, channel 3 reads channel
        // 1.
        return frame < 0 || frame >= kFrames ? 0.0 : sound[channel % c.inputs][static_cast<int>(frame)];
    };
    if (c.step == 1)
        return sample(x);
    // Resampled sound ends as soon as the next position would pass the last frame. With a step of
    // 1.5, nothing is heard after position 997.5.
    if (x < 0 || x + c.step > kFrames - 1)
        return 0;
    const double frame = std::floor(x);
    const double t = x - frame;
    // These four frames define a cubic curve that passes through b at t = 0 and d at t = 1. The
    // outer frames a and e shape its slope, and count as 0 outside the sound.
    const double a = sample(frame - 1), b = sample(frame), d = sample(frame + 1), e = sample(frame + 2);
    return b + 0.5 * t * (d - a + t * (2 * a - 5 * b + 4 * d - e + t * (3 * (b - d) + e - a)));
}

double GetExpected(const Case& c, const VoSampleBuffer& sound, int channel, int frame) {
    constexpr double kGain = 0.5;
    const double x = c.position + frame * c.step;
    // The envelope follows the position in the sound and not the output frame: position 250 gives
    // 0.75 with each step.
    const double fade = c.hasEnvelope ? 1 - x / kFrames : 1;
    const double own = kGain * fade * ReadSound(c, sound, channel, x);
    // Panning has an effect only on stereo output.
    if (c.outputs != 2 || c.pan == 0)
        return own;
    const double other = kGain * fade * ReadSound(c, sound, 1 - channel, x);
    // Panning moves a part of one channel into the other. At -0.25, the left channel gets a
    // quarter of the right one added, which itself keeps three quarters.
    const bool towardsThis = channel == 0 ? c.pan < 0 : c.pan > 0;
    return towardsThis ? own + std::abs(c.pan) * other : own * (1 - std::abs(c.pan));
}

constexpr Case kCases[] = {
    {"copied", 2, 2, 3, 1},
    {"starts later", 2, 2, -10, 1},
    {"resampled", 2, 2, 3.25, 1.375},
    {"resampled, starts between two frames", 2, 2, -2.5, 0.75},
    {"mono to stereo", 2, 1, 0, 1},
    {"mono to stereo, panned", 2, 1, 0, 1, -0.25F},
    {"panned left", 2, 2, 0, 1, -1},
    {"panned half left", 2, 2, 0, 1, -0.5F},
    {"panned right, resampled, with envelope", 2, 2, 0.5, 1.5, 0.75F, true},
    {"stereo to mono", 1, 2, 0, 1, 0.5F},
    {"stereo to four channels, with envelope", 4, 2, 0, 1, 0.5F, true},
    {"stereo to four channels, resampled", 4, 2, 0, 0.5, 0.5F},
    {"an octave lower, with envelope", 2, 1, -100, 0.5, 0, true},
};

} // namespace

TEST(Render, ResultDoesNotDependOnBlockSize) {
    for (const Case& c : kCases) {
        const VoSampleBuffer sound = MakeSound(c.inputs, kFrames);
        const VoEnvelopeComputer fade = MakeFade(kFrames);
        // The output goes on after the end of the sound, so that the silence there is checked as
        // well.
        const int length = static_cast<int>((kFrames + 200) / c.step);
        for (const int block : {1, 64, 300, length}) {
            SCOPED_TRACE(testing::Message() << c.name << ", blocks of " << block);
            // Both buffers start with sound. Rendering must overwrite it even where the result is
            // silent, and mixing must keep it.
            VoSampleBuffer written = MakeSound(c.outputs, length);
            VoSampleBuffer mixed = written;
            const VoSampleBuffer before = written;
            double position = c.position;
            // The last block may reach past the end: after 18 blocks of 64, only 48 of 1200 frames
            // are left.
            for (int done = 0; done < length; done += block) {
                const VoEnvelopeComputer* envelope = c.hasEnvelope ? &fade : nullptr;
                const double next = VoRenderSampleToChannels(written.GetBlock(done, block), sound, position,
                                                             c.step, 0.5F, c.pan, envelope);
                EXPECT_EQ(VoMixSampleToChannels(mixed.GetBlock(done, block), sound, position, c.step, 0.5F,
                                                c.pan, envelope),
                          next);
                position = next;
            }
            for (int channel = 0; channel < c.outputs; ++channel) {
                for (int i = 0; i < length; ++i) {
                    const double expected = GetExpected(c, sound, channel, i);
                    ASSERT_NEAR(written[channel][i], expected, 2e-7) << channel << ", " << i;
                    ASSERT_NEAR(mixed[channel][i], before[channel][i] + expected, 2e-7)
                        << channel << ", " << i;
                }
            }
        }
    }
}

TEST(Render, IsSilentOutsideTheSound) {
    for (const int frames : {0, 1, 2, 100}) {
        const VoSampleBuffer sound = MakeSound(1, frames);
        // These positions lie before the sound or at least at its end, even with 100 frames. Some
        // are too large for an integer, and the steps either hardly move the position or leap over
        // the whole sound.
        for (const double position : {-1e300, -1e10, 100.0, 1e10, 1e300}) {
            for (const double step : {1e-20, 1.0, 2.0, 1e20}) {
                VoSampleBuffer output = MakeSound(2, 100);
                VoRenderSampleToChannels(output, sound, position, step, 1, 0, nullptr);
                EXPECT_TRUE(output.IsSilent(0)) << frames << ", " << position << ", " << step;
            }
        }
    }
}
