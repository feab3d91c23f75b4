#include "plugins/common/delay_line.h"

#include "audio/dsp/for_each_frame.h"
#include "audio/dsp/vector_ops.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

namespace {

VO_WIDE void AddEcho(float* out, const float* in, const float* now, float gain, const float* before,
                     float gainBefore, const double* shares, int count) {
    VoForEachFrame(count, [=](int i) {
        const auto share = static_cast<float>(shares[i]);
        const float echo = now[i] + (before[i] - now[i]) * share;
        out[i] = echo * (gain + (gainBefore - gain) * share) + in[i];
    });
}

} // namespace

void VoDelayLine::SetFormat(int channelCount, int sampleRate, double longestDelay) {
    VoDelayLine next;
    next.line_.SetFormat(channelCount, sampleRate, std::max(1, static_cast<int>(sampleRate * longestDelay)),
                         true);
    next.fade_ = VoFade(sampleRate);
    *this = std::move(next);
}

void VoDelayLine::Recirculate(const VoChannels& input, VoChannels output, double delay, float gain) {
    isPaused_ = false;
    const int frames = static_cast<int>(line_.GetSampleRate() * delay);
    const Echo echo = {std::clamp(frames, 1, line_.GetLength()), gain};
    const auto exchange = [&] {
        if (echo == now_)
            return;
        before_ = std::exchange(now_, echo);
        if (before_.delay > 0)
            fade_.StartSettled();
    };
    const auto fade = [&](int begin, int end) {
        double shares[kVoPartFrames];
        fade_.GetOldShares(shares, end - begin);
        Pass(begin, end, output, [&](int channel, int i, const float* now, const float* before, int count) {
            AddEcho(output[channel] + i, input[channel] + i, now, now_.gain, before, before_.gain,
                    shares + (i - begin), count);
        });
    };
    const auto play = [&](int begin, int end) {
        before_ = now_;
        Pass(begin, end, output, [&](int channel, int i, const float* now, const float*, int count) {
            VoVectorCrossFade(output[channel] + i, now, now_.gain, input[channel] + i, 1.0f, count);
        });
    };
    fade_.Walk(input.GetLength(), exchange, fade, play);
}

template <class Mix>
void VoDelayLine::Pass(int begin, int end, VoChannels& output, Mix mix) {
    const int channels = std::min(output.GetChannelCount(), line_.GetChannelCount());
    while (begin < end) {
        const int now = GetPlace(now_.delay), before = GetPlace(before_.delay);
        const int count = std::min(
            {end - begin, now_.delay, before_.delay, line_.GetLength() - std::max({now, before, position_})});
        for (int channel = 0; channel < channels; ++channel) {
            mix(channel, begin, line_[channel] + now, line_[channel] + before, count);
            // What is no number would come back for ever.
            VoForEachFrame(count, [out = output[channel] + begin, line = line_[channel] + position_](int i) {
                line[i] = out[i] = std::abs(out[i]) <= std::numeric_limits<float>::max() ? out[i] : 0.0f;
            });
        }
        begin += count;
        position_ = position_ + count < line_.GetLength() ? position_ + count : 0;
    }
}

bool VoDelayLine::IsSilent() const {
    const int heard = std::max(now_.delay, before_.delay);
    return std::ranges::all_of(GetFrames(GetPlace(heard), heard),
                               [](const VoChannels& sound) { return sound.IsSilent(0.0001f); });
}

void VoDelayLine::Skip() {
    if (std::exchange(isPaused_, true))
        return;
    for (VoChannels& sound : GetFrames(position_, line_.GetLength() - std::max(now_.delay, before_.delay)))
        sound.Clear();
}

std::array<VoChannels, 2> VoDelayLine::GetFrames(int place, int count) const {
    return {line_.GetPart(place, count), line_.GetPart(0, place + count - line_.GetLength())};
}
