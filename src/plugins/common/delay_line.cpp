#include "plugins/common/delay_line.h"

#include "audio/dsp/vector_ops.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

int VoDelayLine::GetFrames(double delay) const {
    return std::max(1, static_cast<int>(line_.GetSampleRate() * std::clamp(delay, 0.0, longestDelay_)));
}

void VoDelayLine::SetFormat(int channelCount, int sampleRate, double delay, double longestDelay) {
    VoDelayLine next;
    next.longestDelay_ = longestDelay;
    next.line_.SetSampleRate(sampleRate);
    next.line_.Allocate(channelCount, next.GetFrames(delay));
    next.line_.Clear();
    next.line_.Reserve(next.GetFrames(longestDelay));
    next.fade_ = VoFade(sampleRate);
    *this = std::move(next);
}

void VoDelayLine::SetDelay(double delay) {
    const int oldLength = line_.GetLength();
    const int length = GetFrames(delay);
    if (length == oldLength || oldLength == 0)
        return;
    line_.RotateRight(oldLength - position_);
    line_.Resize(length, true);
    line_.Fade(0, 1.0, std::min(oldLength, length), 0.0);
    if (position_ >= length)
        position_ = 0;
}

void VoDelayLine::Recirculate(const VoChannels& input, VoChannels output, float gain) {
    const auto exchange = [&] {
        if (gain == gain_)
            return;
        oldGain_ = std::exchange(gain_, gain);
        if (oldGain_ != kNoGain)
            fade_.StartSettled();
    };
    const auto fade = [&](int begin, int end) {
        for (int i = begin; i < end; ++i)
            Pass(input.GetPart(i, 1), output.GetPart(i, 1),
                 std::lerp(gain_, oldGain_, static_cast<float>(fade_.GetOldShare(i - begin))));
    };
    const auto play = [&](int begin, int end) {
        Pass(input.GetPart(begin, end - begin), output.GetPart(begin, end - begin), gain_);
    };
    fade_.Walk(input.GetLength(), exchange, fade, play);
}

void VoDelayLine::Pass(const VoChannels& input, VoChannels output, float gain) {
    const int channels = std::min(input.GetChannelCount(), line_.GetChannelCount());
    for (int done = 0; done < input.GetLength();) {
        const int count = std::min(input.GetLength() - done, line_.GetLength() - position_);
        for (int channel = 0; channel < channels; ++channel) {
            float* line = line_[channel] + position_;
            VoVectorCrossFade(line, line, gain, input[channel] + done, 1.0f, count);
            // What is no number would come back for ever.
            std::transform(line, line + count, line, [](float sample) {
                return std::abs(sample) <= std::numeric_limits<float>::max() ? sample : 0.0f;
            });
            std::copy_n(line, count, output[channel] + done);
        }
        done += count;
        position_ = position_ + count < line_.GetLength() ? position_ + count : 0;
    }
}
