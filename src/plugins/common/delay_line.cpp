/*
 * Mixes the input with earlier output from a ring buffer and writes the result back, which makes
 * the echo repeat. `Process` lets the crossfade split a block into parts with and without a fade,
 * and `ProcessSegment` splits these again where the ring buffer requires it. `current_` and
 * `previous_` hold the echo on both sides of a fade, and determine which stored frames can still
 * be heard. `SetFormat` must come first, because it gives the buffer its length.
 */
#include "plugins/common/delay_line.h"

#include "audio/dsp/for_each_frame.h"
#include "audio/dsp/vector_ops.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

namespace {

// A fade gain of 1 gives the old echo and 0 the new one. Delay and gain fade together, so neither
// of them jumps.
VO_VECTORIZED void AddEcho(float* out, const float* in, const float* newDelayed, float newGain,
                           const float* oldDelayed, float oldGain, const double* fadeGains, int count) {
    VoForEachFrame(count, [=](int i) {
        const auto fadeGain = static_cast<float>(fadeGains[i]);
        const float echo = newDelayed[i] + (oldDelayed[i] - newDelayed[i]) * fadeGain;
        out[i] = echo * (newGain + (oldGain - newGain) * fadeGain) + in[i];
    });
}

} // namespace

// Builds a complete new object and then moves it here, which also resets the position, the
// settings and the skipping state.
void VoDelayLine::SetFormat(int channelCount, int sampleRate, double maxDelay) {
    VoDelayLine next;
    next.line_.SetFormat(channelCount, sampleRate, std::max(1, static_cast<int>(sampleRate * maxDelay)),
                         true);
    next.crossfade_ = VoCrossfade(sampleRate);
    *this = std::move(next);
}

void VoDelayLine::Process(const VoChannels& input, VoChannels output, double delay, float gain) {
    isSkipping_ = false;
    const int frames = static_cast<int>(line_.GetSampleRate() * delay);
    // A delay of at least one frame keeps `ProcessSegment` advancing, and one of at most the
    // buffer's length keeps its positions inside the buffer.
    const EchoSettings echo = {std::clamp(frames, 1, line_.GetLength()), gain};
    const auto applyChanges = [&] {
        if (echo == current_)
            return;
        previous_ = std::exchange(current_, echo);
        // The delay is 0 before the first block, so there is no old echo to fade from.
        if (previous_.delay > 0)
            crossfade_.StartImmediately();
    };
    const auto processFading = [&](int begin, int end) {
        double fadeGains[kVoMaxBlockFrames];
        crossfade_.ComputeOldGains(fadeGains, end - begin);
        ProcessSegment(begin, end, output,
                       [&](int channel, int i, const float* newDelayed, const float* oldDelayed, int count) {
                           AddEcho(output[channel] + i, input[channel] + i, newDelayed, current_.gain,
                                   oldDelayed, previous_.gain, fadeGains + (i - begin), count);
                       });
    };
    const auto processNew = [&](int begin, int end) {
        // Outside a fade both settings must be equal. Otherwise an old, shorter delay would still
        // limit the runs in `ProcessSegment`, and the initial 0 would make them empty, so that its
        // loop never ends.
        previous_ = current_;
        ProcessSegment(begin, end, output,
                       [&](int channel, int i, const float* newDelayed, const float*, int count) {
                           VoVectorCrossFade(output[channel] + i, newDelayed, current_.gain,
                                             input[channel] + i, 1.0f, count);
                       });
    };
    crossfade_.ProcessSegments(input.GetLength(), applyChanges, processFading, processNew);
}

template <class Mix>
void VoDelayLine::ProcessSegment(int begin, int end, VoChannels& output, Mix mix) {
    const int channels = std::min(output.GetChannelCount(), line_.GetChannelCount());
    while (begin < end) {
        const int currentPosition = GetPosition(current_.delay),
                  previousPosition = GetPosition(previous_.delay);
        // A run must not be longer than either delay, because it would then read frames that it
        // has yet to write. It also ends where one of the three positions reaches the end of the
        // buffer. With a delay of 100, a block of 256 frames takes runs of 100, 100 and 56 if no
        // position wraps around.
        const int count =
            std::min({end - begin, current_.delay, previous_.delay,
                      line_.GetLength() - std::max({currentPosition, previousPosition, position_})});
        for (int channel = 0; channel < channels; ++channel) {
            // Mixes before the line is written, because with the longest delay the frames to read
            // are the ones that are overwritten next.
            mix(channel, begin, line_[channel] + currentPosition, line_[channel] + previousPosition, count);
            // Replaces infinite samples and NaN by 0. Otherwise the feedback would repeat them forever.
            VoForEachFrame(count, [out = output[channel] + begin, line = line_[channel] + position_](int i) {
                line[i] = out[i] = std::abs(out[i]) <= std::numeric_limits<float>::max() ? out[i] : 0.0f;
            });
        }
        begin += count;
        position_ = position_ + count < line_.GetLength() ? position_ + count : 0;
    }
}

bool VoDelayLine::IsSilent() const {
    // Later blocks read no further back than the longer delay while the settings stay the same, so
    // older sound doesn't count.
    const int maxActiveDelay = std::max(current_.delay, previous_.delay);
    return std::ranges::all_of(GetFramesFrom(GetPosition(maxActiveDelay), maxActiveDelay),
                               [](const VoChannels& sound) { return sound.IsSilent(0.0001f); });
}

void VoDelayLine::Skip() {
    // Clears only once per silence; the next `Process` resets the flag.
    if (std::exchange(isSkipping_, true))
        return;
    // Starts at the oldest frame: with 1000 frames and a delay of 300, the oldest 700 are cleared.
    for (VoChannels& sound :
         GetFramesFrom(position_, line_.GetLength() - std::max(current_.delay, previous_.delay)))
        sound.Clear();
}

std::array<VoChannels, 2> VoDelayLine::GetFramesFrom(int position, int count) const {
    // With 1000 frames, position 900 and count 300, the second block has 900 + 300 - 1000 = 200
    // frames.
    return {line_.GetBlock(position, count), line_.GetBlock(0, position + count - line_.GetLength())};
}
