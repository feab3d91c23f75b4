/*
 * Checks how the mixer combines its inputs by adding, multiplying or modulating a delay, and when
 * its voices end. The fixture owns the input objects while the mixer holds plain pointers to them,
 * so a test can change an object's mixer settings before or during a note. Expected sounds are
 * formulas of the frame index, often repeated for several block sizes. Whether an input takes part
 * in a note is decided when the voice is created, and later changes of its settings are
 * crossfaded.
 */
#include "audio/generators/mixer.h"
#include "audio/generators/test_object.h"
#include "support/allocation_counter.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace {

constexpr int kFrames = 2000;

double GetToneSample(int i) {
    return std::sin(0.05 * i);
}

class Mixer : public testing::Test {
protected:
    // The format is set again after each addition so that the new object gets it too. The returned
    // reference stays valid when more objects are added, because the vector holds pointers.
    TestObject& Add(VoMixerMode mode, std::function<double(int)> signal, int frames = kFrames) {
        objects_.push_back(std::make_unique<TestObject>("Test", frames, std::move(signal)));
        objects_.back()->mixerInput.mode = mode;
        mixer_.inputs.push_back(objects_.back().get());
        mixer_.SetFormat(2, 44100);
        return *objects_.back();
    }

    /// Plays a note and compares it with the expected sound. `expected(i)` returns frame i of the first
    /// channel.
    template <class Expected>
    void ExpectSound(double gain, Expected expected, int first = 0) {
        for (const int block : {1, 100, kFrames}) {
            const VoSampleBuffer sound = PlayVoice(*mixer_.CreateVoice(gain, 1), 2, kFrames, block);
            for (int i = first; i < kFrames; ++i)
                ASSERT_NEAR(sound[0][i], expected(i), 1e-6) << i << ", blocks of " << block;
        }
    }

    // Declared before the mixer, so the objects outlive the mixer that points to them.
    std::vector<std::unique_ptr<TestObject>> objects_;
    VoMixerAudioFilter mixer_;
};

} // namespace

TEST_F(Mixer, AddsWithVolumeAndPan) {
    Add(VoMixerMode::kAdd, GetToneSample).mixerInput.enabled = 0;
    // The first enabled input is always added, whatever its mode.
    Add(VoMixerMode::kMultiply, GetToneSample).mixerInput.volume = 2;
    TestObject& second = Add(VoMixerMode::kAdd, [](int i) { return std::cos(0.01 * i); });
    second.mixerInput.volume = 0.5;
    second.mixerInput.pan = -1; // adds the second channel, which is half as loud, to the first one
    // With pan -1 the third input gives the first channel 0.5 * (1 + 0.5) = 0.75 of its signal.
    // With pan disabled it gives 0.5.
    ExpectSound(0.5, [](int i) { return 0.5 * (2 * GetToneSample(i) + 0.75 * std::cos(0.01 * i)); });
    EXPECT_EQ(mixer_.GetDescription(), "Test & Test & Test");
    mixer_.isPanEnabled = false;
    ExpectSound(0.5, [](int i) { return 0.5 * (2 * GetToneSample(i) + 0.5 * std::cos(0.01 * i)); });
}

TEST_F(Mixer, VolumeIsTheDepthOfMultiplication) {
    Add(VoMixerMode::kAdd, GetToneSample);
    const auto slow = [](int i) { return std::sin(0.002 * i); };
    TestObject& modulator = Add(VoMixerMode::kMultiply, slow, 1000);
    // The factor is 1 - depth + depth * signal. A modulator that has ended counts as 0, so from
    // frame 1000 a depth of 0.25 leaves 0.75 of the tone and a depth of 1 leaves silence.
    for (const double depth : {0.0, 0.25, 1.0}) {
        modulator.mixerInput.volume = depth;
        ExpectSound(1,
                    [&](int i) { return GetToneSample(i) * (1 - depth + (i < 1000 ? depth * slow(i) : 0)); });
    }
}

TEST_F(Mixer, DelayModulatorAffectsAllPreviousInputs) {
    // On this ramp a delay of d frames lowers the value by 0.001 * d, so the result reveals the
    // delay, even a fractional one.
    Add(VoMixerMode::kAdd, [](int i) { return 0.001 * i; });
    Add(VoMixerMode::kModulateDelay,
        [](int i) { return 0.002 * i - 2; }); // rises from -2 to 2, and is clamped to the range from -1 to 1
    Add(VoMixerMode::kAdd, GetToneSample);
    // The depth is in frames and is set by the mixer's own volume, where 1 means 200. A volume of
    // 2 gives only 201.
    for (const double depth : {100, 200, 201}) {
        mixer_.mixerInput.volume = depth > 200 ? 2 : depth / 200;
        // At depth 200 the delay is 404 frames while the modulator is at -1, 204 at frame 1000 and
        // 4 from frame 1500. The largest delay is 4 + 2 * 201 = 406, so checking starts at frame
        // 410, when the delayed input has begun to sound. The tone is added after the modulator
        // and is not delayed.
        const auto delay = [&](int i) { return 4 + depth * (1 - std::clamp(0.002 * i - 2, -1.0, 1.0)); };
        ExpectSound(
            0.5, [&](int i) { return 0.5 * (0.001 * (i - delay(i)) + GetToneSample(i)); }, 410);
    }
}

TEST_F(Mixer, AppliesInputSettingsDuringANote) {
    // Each input changes another digit of the sum, so the result shows which inputs are playing.
    const auto constant = [](double level) { return [=](int) { return level; }; };
    VoMixerInputSettings& first = Add(VoMixerMode::kAdd, constant(1)).mixerInput;
    VoMixerInputSettings& second = Add(VoMixerMode::kAdd, constant(0.1)).mixerInput;
    VoMixerInputSettings& third = Add(VoMixerMode::kAdd, constant(0.01)).mixerInput;
    VoMixerInputSettings& fourth = Add(VoMixerMode::kAdd, constant(0.001)).mixerInput;
    // At the start 1 + 0.1 + 0.01 = 1.11 is heard. The change to multiplication gives (1 + 0.1) *
    // 0.01 = 0.011. An input switched to delay modulation drops out of the sum, leaving 1.01.
    const struct {
        const char* name;
        std::function<void()> change;
        double expected;
    } cases[] = {
        {"volume changes", [&] { first.volume = 0.5; }, 0.61},
        {"enabled input waits for the next note", [&] { fourth.enabled = 1; }, 1.11},
        {"first input is disabled", [&] { first.enabled = 0; }, 0.11},
        {"disabled second input continues to play", [&] { second.enabled = 0; }, 1.11},
        {"mode changes", [&] { third.mode = VoMixerMode::kMultiply; }, 0.011},
        {"added input can't become a delay modulator", [&] { second.mode = VoMixerMode::kModulateDelay; },
         1.01},
        {"all inputs are disabled", [&] { first.enabled = second.enabled = third.enabled = 0; }, 0},
    };
    for (const auto& c : cases) {
        // Undoes the previous case. The fourth input must be disabled before the voice is created,
        // or it would take part in the note.
        first = second = third = fourth = {};
        fourth.enabled = 0;
        const auto voice = mixer_.CreateVoice(1, 1);
        EXPECT_NEAR(PlayVoice(*voice, 2, 256, 64)[0][255], 1.11, 1e-6) << c.name;
        c.change();
        // The last of 320 frames is checked, when the crossfade of 256 frames is over.
        EXPECT_NEAR(PlayVoice(*voice, 2, 320, 64)[0][319], c.expected, 1e-6) << c.name;
    }
}

TEST_F(Mixer, CrossfadesChangesDuringANote) {
    Add(
        VoMixerMode::kAdd, [](int i) { return 0.5 * std::sin(0.01 * i); }, 10'000);
    VoMixerInputSettings& input =
        Add(
            VoMixerMode::kModulateDelay, [](int i) { return std::cos(0.003 * i); }, 10'000)
            .mixerInput;
    // The changes build on one another, so their order matters. The start and ten changes take 11
    // * 512 = 5632 frames, less than the 10,000 frames of either input.
    const std::function<void()> changes[] = {
        [&] { input.volume = 0.2; },
        [&] { input.mode = VoMixerMode::kAdd; },
        [&] { input.pan = -1; },
        [&] { input.enabled = 0; }, // the input continues to play
        [&] { input.mode = VoMixerMode::kModulateDelay; },
        [&] { input.enabled = 1; },
        [&] { input.mode = VoMixerMode::kMultiply; },
        [&] { input.volume = 1; },
        [&] { objects_[0]->mixerInput.enabled = 0; },
        [&] { objects_[0]->mixerInput.enabled = 1; },
    };
    // Changes come every 512 frames, a multiple of each block size used, so all runs apply them at
    // the same frame and must match exactly.
    const auto play = [&](int block) {
        objects_[0]->mixerInput = {};
        input = {.mode = VoMixerMode::kModulateDelay};
        const auto voice = mixer_.CreateVoice(1, 1);
        VoSampleBuffer sound = PlayVoice(*voice, 2, 512, block);
        for (const auto& change : changes) {
            change();
            sound.Append(PlayVoice(*voice, 2, 512, block), 0, 512);
        }
        return sound;
    };
    const VoSampleBuffer sound = play(512);
    for (const int block : {16, 256}) {
        const VoSampleBuffer same = play(block);
        for (int channel = 0; channel < 2; ++channel)
            for (int i = 0; i < sound.GetLength(); ++i)
                ASSERT_EQ(same[channel][i], sound[channel][i]) << i << ", blocks of " << block;
    }
    // Both signals are slow, so a larger step between neighbouring frames would mean a change that
    // was not crossfaded.
    for (int channel = 0; channel < 2; ++channel)
        for (int i = 1; i < sound.GetLength(); ++i)
            ASSERT_NEAR(sound[channel][i], sound[channel][i - 1], 0.02) << i;
}

TEST_F(Mixer, DisabledInputEndsWithThePreviousInput) {
    const auto constant = [](int) { return 0.25; };
    Add(VoMixerMode::kAdd, constant, 300);
    TestObject& second = Add(VoMixerMode::kAdd, constant);
    for (const int block : {1, 64, 1000}) {
        second.mixerInput.enabled = 1;
        const auto voice = mixer_.CreateVoice(1, 1);
        // Disabled after the voice is created, the input still plays until the first one ends at
        // frame 300. It then fades out over 256 frames: half of 0.25 is left at frame 428, and
        // nothing from frame 556.
        second.mixerInput.enabled = 0;
        VoSampleBuffer sound = PlayVoice(*voice, 2, 1000, block);
        EXPECT_EQ(sound[0][299], 0.5F);
        EXPECT_EQ(sound[0][300], 0.25F);
        EXPECT_NEAR(sound[0][300 + 128], 0.125F, 1e-6);
        EXPECT_TRUE(sound.GetBlock(300 + 256, 1000).IsSilent(0));
        EXPECT_FALSE(voice->Render(sound));
    }
}

TEST_F(Mixer, EndsWithTheLongestAddedInput) {
    Add(VoMixerMode::kAdd, GetToneSample, 300);
    Add(VoMixerMode::kModulateDelay, GetToneSample);
    Add(VoMixerMode::kAdd, GetToneSample, 1000);
    Add(VoMixerMode::kAdd, GetToneSample, 500);
    Add(VoMixerMode::kMultiply, GetToneSample);
    const auto voice = mixer_.CreateVoice(1, 1);
    VoSampleBuffer block;
    block.Allocate(2, 64);
    int frames = 0;
    // Created after the voice and the block, so that it counts only allocations made while
    // rendering.
    const VoAllocationCounter counter;
    do
        frames += 64;
    while (voice->Render(block));
    EXPECT_EQ(counter.GetAllocations(), 0);
    // The longest added input has 1000 frames, which takes 16 blocks of 64. The longer modulators
    // do not extend the note.
    EXPECT_EQ(frames, 1024);
    EXPECT_FALSE(voice->Render(block));
    EXPECT_TRUE(block.IsSilent(0));
}

TEST_F(Mixer, EndsWhenTheDelayLinesAreEmpty) {
    Add(
        VoMixerMode::kAdd, [](int) { return 0.5; }, 1000);
    // A constant -1 gives the longest delay at the default volume, 404 frames, so the sound fills
    // frames 404 to 1403.
    Add(VoMixerMode::kModulateDelay, [](int) { return -1; });
    for (const int block : {32, 300, 3000}) {
        const std::vector<float> sound = PlayToTheEnd(*mixer_.CreateVoice(1, 1), block);
        // The voice ends at frame 1408, rounded up to whole blocks: blocks of 300 give 1500
        // frames.
        EXPECT_EQ(std::ssize(sound), (1408 + block - 1) / block * block);
        EXPECT_EQ(sound[1403], 0.5F);
        EXPECT_EQ(sound[1404], 0);
    }
}

TEST_F(Mixer, DoesNotRenderInputsInAdvance) {
    int last = 0;
    // The signal records the last frame requested from it. Rendering ahead would leave an index
    // above 31.
    Add(VoMixerMode::kAdd, [&](int i) { return last = i; });
    const auto voice = mixer_.CreateVoice(1, 1);
    PlayVoice(*voice, 2, 32, 32);
    EXPECT_EQ(last, 31);
}
