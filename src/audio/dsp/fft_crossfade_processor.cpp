#include "audio/dsp/fft_crossfade_processor.h"

#include "audio/dsp/real_fft.h"
#include "audio/dsp/vector_ops.h"

#include <algorithm>
#include <utility>

VoAudioFFTProcessorCrossFade::VoAudioFFTProcessorCrossFade(int frameSize, SpectrumFunction change)
    : frameSize_(frameSize), half_(frameSize / 2), change_(std::move(change)),
      work_(static_cast<std::size_t>(frameSize)) {}

void VoAudioFFTProcessorCrossFade::SetFormat(int channelCount) {
    const auto makeSilence = [channelCount](int frames) {
        VoSampleBuffer silence;
        silence.Allocate(channelCount, frames);
        silence.Clear();
        return silence;
    };
    VoSampleBuffer input = makeSilence(frameSize_), fading = makeSilence(half_),
                   output = makeSilence(frameSize_);
    input_ = std::move(input);
    fading_ = std::move(fading);
    output_ = std::move(output);
    position_ = half_;
}

void VoAudioFFTProcessorCrossFade::Process(const VoChannels& input, VoChannels output) {
    for (int done = 0; done < input.GetLength();) {
        const int played = position_ % half_;
        const int count = std::min(input.GetLength() - done, half_ - played);
        for (int channel = 0; channel < input_.GetChannelCount(); ++channel) {
            std::copy_n(input[channel] + done, count, input_[channel] + position_);
            std::copy_n(output_[channel] + played, count, output[channel] + done);
        }
        done += count;
        position_ += count;
        if (position_ == frameSize_)
            ProcessFrame();
    }
}

bool VoAudioFFTProcessorCrossFade::IsSilent() const {
    constexpr float kThreshold = 0.0001f;
    return input_.IsSilent(kThreshold) && fading_.IsSilent(kThreshold) && output_.IsSilent(kThreshold);
}

void VoAudioFFTProcessorCrossFade::ProcessFrame() {
    for (int channel = 0; channel < input_.GetChannelCount(); ++channel) {
        float* frame = work_.data();
        std::copy_n(input_[channel], frameSize_, frame);
        VoRealFFTForward(frameSize_, frame);
        change_(channel, frame, frameSize_);
        VoRealFFTInverse(frameSize_, frame);
        VoVectorScaleInPlace(frame, frameSize_, 2.0f / static_cast<float>(frameSize_));

        float* next = output_[channel] + half_;
        std::copy_n(next, half_, output_[channel]);
        VoVectorFade(next, fading_[channel], frame, half_);
        std::copy_n(frame + half_, half_, fading_[channel]);
        std::copy_n(input_[channel] + half_, half_, input_[channel]);
    }
    position_ = half_;
}
