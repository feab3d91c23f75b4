/*
 * Checks a buffer of separate float channels and the view class it can be passed as, using short
 * sounds whose values show where each sample ended up. The buffer owns its memory and keeps a
 * silent frame on either side of the sound. The view works on memory that belongs to others; its
 * fades, copies and volume changes are tested through a buffer.
 */
#include "audio/dsp/sample_buffer.h"

#include "core/error/exception.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

using Samples = std::vector<float>;

// The first channel sets the length, so there must be at least one channel, and no other may be
// longer.
VoSampleBuffer MakeBuffer(const std::vector<Samples>& channels) {
    VoSampleBuffer buffer;
    buffer.Allocate(static_cast<int>(channels.size()), static_cast<int>(channels[0].size()));
    for (std::size_t channel = 0; channel < channels.size(); ++channel)
        std::copy(channels[channel].begin(), channels[channel].end(), buffer[static_cast<int>(channel)]);
    return buffer;
}

Samples GetChannel(const VoChannels& sound, int channel) {
    return {sound[channel], sound[channel] + sound.GetLength()};
}

/// Checks the silent frames before and after the sound, which interpolation reads.
void ExpectSilenceAround(const VoSampleBuffer& buffer) {
    for (int channel = 0; channel < buffer.GetChannelCount(); ++channel) {
        EXPECT_EQ(buffer[channel][-1], 0);
        EXPECT_EQ(buffer[channel][buffer.GetLength()], 0);
    }
}

} // namespace

TEST(SampleBuffer, AllocateKeepsSamplesIfTheSizeIsUnchanged) {
    VoSampleBuffer buffer = MakeBuffer({{1, 2, 3}, {4, 5, 6}});
    buffer.Allocate(2, 3);
    EXPECT_EQ(GetChannel(buffer, 1), (Samples{4, 5, 6}));
    ExpectSilenceAround(buffer);

    buffer.Allocate(3, 5);
    EXPECT_EQ(buffer.GetChannelCount(), 3);
    EXPECT_EQ(buffer.GetLength(), 5);
    ExpectSilenceAround(buffer);

    buffer.SetFormat(20, 48000, 2, true);
    EXPECT_EQ(buffer.GetChannelCount(), 8);
    EXPECT_EQ(GetChannel(buffer, 7), (Samples{0, 0}));
    EXPECT_EQ(buffer.GetSampleRate(), 48000);
}

TEST(SampleBuffer, ResizeRestoresOldFrames) {
    VoSampleBuffer buffer = MakeBuffer({{1, 2, 3, 4}});
    buffer.Reserve(8);
    buffer.Resize(2);
    ExpectSilenceAround(buffer);
    // Shrinking to 2 wrote the silent frame over the old frame 2 but left frame 3 in memory, so
    // growing again brings back the 4 and not the 3.
    buffer.Resize(4, true);
    EXPECT_EQ(GetChannel(buffer, 0), (Samples{1, 2, 0, 4}));
    buffer.Resize(6, true);
    EXPECT_EQ(GetChannel(buffer, 0), (Samples{1, 2, 0, 4, 0, 0}));
    ExpectSilenceAround(buffer);

    // A negative length counts as 0. Once the buffer was empty, growing restores nothing.
    buffer.Resize(-1);
    EXPECT_EQ(buffer.GetLength(), 0);
    buffer.Resize(4, true);
    EXPECT_EQ(GetChannel(buffer, 0), (Samples{0, 0, 0, 0}));
}

TEST(SampleBuffer, AppendAndRemoveFrontFormAQueue) {
    VoSampleBuffer queue;
    queue.SetFormat(2, 44100, 0, false);
    const VoSampleBuffer mono = MakeBuffer({{1, 2, 3}});
    // The arguments are the first frame and the number of frames, where 0 means all that remain:
    // the calls add {1, 2}, {2, 3}, {3} and nothing. The mono sound goes to both channels of the
    // queue.
    queue.Append(mono, 0, 2);
    queue.Append(mono, 1, 0);
    queue.Append(mono, 2, 100);
    queue.Append(mono, 3, 1);
    EXPECT_EQ(GetChannel(queue, 1), (Samples{1, 2, 2, 3, 3}));
    const float* memory = queue[0];
    queue.RemoveFront(0);
    queue.RemoveFront(3);
    EXPECT_EQ(GetChannel(queue, 0), (Samples{3, 3}));
    ExpectSilenceAround(queue);
    queue.RemoveFront(100);
    EXPECT_EQ(queue.GetLength(), 0);
    queue.Append(mono, 0, 0);
    EXPECT_EQ(GetChannel(queue, 1), (Samples{1, 2, 3}));
    EXPECT_EQ(queue[0], memory) << "an empty queue must keep its memory";
}

TEST(SampleBuffer, RotateRight) {
    VoSampleBuffer buffer = MakeBuffer({{1, 2, 3, 4}, {5, 6, 7, 8}});
    // 7 frames are one full turn of 4 and 3 more, so the last three samples come to the front.
    buffer.RotateRight(4 + 3);
    EXPECT_EQ(GetChannel(buffer, 0), (Samples{2, 3, 4, 1}));
    EXPECT_EQ(GetChannel(buffer, 1), (Samples{6, 7, 8, 5}));
    buffer.RotateRight(8);
    EXPECT_EQ(GetChannel(buffer, 0), (Samples{2, 3, 4, 1}));
    VoSampleBuffer().RotateRight(1);
}

TEST(SampleBuffer, ScaleToLevelUsesTheStoredPeak) {
    VoSampleBuffer buffer = MakeBuffer({{0.25f, 0}, {0, -0.5f}});
    buffer.ScaleToLevel(1);
    EXPECT_EQ(GetChannel(buffer, 1), (Samples{0, -0.5f}))
        << "without a stored peak, the samples must stay unchanged";
    // ComputePeak stores the largest magnitude of all channels, here 0.5 from the negative sample.
    // The next call scales by 1 / 0.5 = 2, and the stored peak keeps the value from before the
    // scaling.
    EXPECT_EQ(buffer.ComputePeak(), 0.5f);
    buffer.ScaleToLevel(1);
    EXPECT_EQ(GetChannel(buffer, 0), (Samples{0.5f, 0}));
    EXPECT_EQ(GetChannel(buffer, 1), (Samples{0, -1}));
    EXPECT_EQ(buffer.GetPeak(), 0.5f);
}

TEST(SampleBuffer, CopiesAndMoves) {
    VoSampleBuffer buffer = MakeBuffer({{1, 2}, {3, 4}});
    buffer.SetSampleRate(96000);
    buffer.SetName("mine");
    VoSampleBuffer copy = buffer;
    // A copy takes the samples and the sample rate but not the name. Likewise, the assignment
    // below leaves the target its own name.
    EXPECT_TRUE(copy.GetName().IsEmpty());
    copy[0][0] = 9;
    EXPECT_EQ(GetChannel(buffer, 0), (Samples{1, 2}));
    EXPECT_EQ(copy.GetSampleRate(), 96000);
    ExpectSilenceAround(copy);

    const VoSampleBuffer moved = std::move(copy);
    EXPECT_EQ(GetChannel(moved, 0), (Samples{9, 2}));
    buffer = moved;
    EXPECT_EQ(GetChannel(buffer, 0), (Samples{9, 2}));
    EXPECT_EQ(buffer.GetName(), "mine");
}

TEST(Channels, ViewsExternalMemory) {
    Samples left{1, 2, 3};
    Samples right{4, 5, 6};
    std::vector<float*> arrays(10, left.data());
    arrays[1] = right.data();
    // Views two channels of two frames, starting at frame 1 of each array. Clear must therefore
    // leave left[0] alone.
    VoChannels block(arrays.data(), 2, 2, 1);
    EXPECT_EQ(GetChannel(block, 1), (Samples{5, 6}));
    block.Clear();
    EXPECT_EQ(left, (Samples{1, 0, 0}));
    EXPECT_EQ(VoChannels(arrays.data(), 10, 3).GetChannelCount(), 8);
}

TEST(Channels, IsSilentUpToTheThreshold) {
    VoSampleBuffer buffer = MakeBuffer({{0, 0}, {0, -0.0001f}});
    EXPECT_TRUE(buffer.IsSilent(0.0001f));
    buffer[1][0] = 0.00011f;
    EXPECT_FALSE(buffer.IsSilent(0.0001f));
    EXPECT_TRUE(VoSampleBuffer().IsSilent(0));
}

TEST(Channels, ApplyVolumePan) {
    // Panning moves a part of one channel to the other instead of dropping it. With volume 2 and
    // pan -0.5, the right sample 4 becomes 8, of which half stays and half is added to the left: 1
    // * 2 + 4 = 6.
    struct {
        float volume, pan;
        Samples left, right;
    } const cases[] = {
        {1, 0, {1}, {4}},         {0.5f, 0, {0.5f}, {2}},  {1, -1, {5}, {0}},
        {2, -0.5f, {2 + 4}, {4}}, {2, 0.5f, {1}, {8 + 1}},
    };
    for (const auto& [volume, pan, left, right] : cases) {
        SCOPED_TRACE(testing::Message() << "volume " << volume << ", pan " << pan);
        VoSampleBuffer buffer = MakeBuffer({{1}, {4}});
        buffer.ApplyVolumePan(volume, pan);
        EXPECT_EQ(GetChannel(buffer, 0), left);
        EXPECT_EQ(GetChannel(buffer, 1), right);
    }
    VoSampleBuffer surround = MakeBuffer({{1}, {2}, {3}});
    surround.ApplyVolumePan(0.5f, -1);
    // The third channel is not panned and only gets the volume: 3 * 0.5.
    EXPECT_EQ(GetChannel(surround, 2), Samples{1.5f});
}

TEST(Channels, FadeCanStartBeforeTheSound) {
    VoSampleBuffer buffer = MakeBuffer({Samples(20, 1.0f)});
    // The fade covers frames -10 to 10, so frame 0 is halfway at 0.5 and frame 9 is at 19 / 20.
    buffer.Fade(-10, 0, 10, 1);
    EXPECT_EQ(buffer[0][0], 0.5f);
    EXPECT_FLOAT_EQ(buffer[0][9], 0.95f);
    EXPECT_EQ(buffer[0][10], 1);
    buffer.Fade(15, 1, 25, 0);
    EXPECT_EQ(buffer[0][14], 1);
    EXPECT_FLOAT_EQ(buffer[0][19], 0.6f);

    const Samples before = GetChannel(buffer, 0);
    // An empty range and ranges entirely outside the sound change nothing, whereas an end before
    // the start throws.
    buffer.Fade(3, 0, 3, 0);
    buffer.Fade(-5, 0, -1, 0);
    buffer.Fade(20, 0, 30, 0);
    EXPECT_THROW(buffer.Fade(2, 0, 1, 1), VoException);
    EXPECT_EQ(GetChannel(buffer, 0), before);
}

TEST(Channels, CopyToStopsAtTheEndOfEitherSound) {
    const VoSampleBuffer source = MakeBuffer({{1, 2, 3, 4}, {5, 6, 7, 8}});
    VoSampleBuffer target = MakeBuffer({{0, 0, 0}});
    // Of the 100 frames, the target has room for two from its frame 1. The later calls copy the
    // one frame left in the source, and nothing where a start lies beyond either sound.
    source.CopyTo(1, 100, target, 1);
    EXPECT_EQ(GetChannel(target, 0), (Samples{0, 2, 3}));
    source.CopyTo(3, 100, target, 0);
    source.CopyTo(9, 1, target, 0);
    source.CopyTo(0, 1, target, 9);
    EXPECT_EQ(GetChannel(target, 0), (Samples{4, 2, 3}));
}
