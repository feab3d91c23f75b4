/*
 * Changes the spectrum of sound in frames that overlap by half. `Process` collects input and plays
 * finished output at the same time, and calls `ProcessFrame` whenever a frame is full. There, the
 * first half of the new frame is crossfaded with the second half of the previous one. `SetFormat`
 * must come first, because it creates the buffers.
 */
#include "audio/dsp/fft_crossfade_processor.h"

#include "audio/dsp/real_fft.h"
#include "audio/dsp/vector_ops.h"

#include <algorithm>
#include <utility>

// `frameSize` must be even and not 0, so that two hops fill a frame exactly.
VoAudioFFTProcessorCrossFade::VoAudioFFTProcessorCrossFade(int frameSize, SpectrumFunction changeSpectrum)
    : frameSize_(frameSize), hopSize_(frameSize / 2), changeSpectrum_(std::move(changeSpectrum)),
      frameBuffer_(static_cast<std::size_t>(frameSize)) {}

void VoAudioFFTProcessorCrossFade::SetFormat(int channelCount) {
    const auto makeSilence = [channelCount](int frames) {
        VoSampleBuffer silence;
        silence.Allocate(channelCount, frames);
        silence.Clear();
        return silence;
    };
    // All buffers are allocated before a member changes, so an exception here leaves the old state
    // intact.
    VoSampleBuffer input = makeSilence(frameSize_), previousTail = makeSilence(hopSize_),
                   output = makeSilence(frameSize_);
    input_ = std::move(input);
    previousTail_ = std::move(previousTail);
    output_ = std::move(output);
    // The first frame begins with half a frame of silence, as if sound had come before.
    position_ = hopSize_;
}

void VoAudioFFTProcessorCrossFade::Process(const VoChannels& input, VoChannels output) {
    for (int done = 0; done < input.GetLength();) {
        const int outputPosition = position_ % hopSize_;
        // Stops at the end of the hop. With a hop of 512 and `position_` at 900, `outputPosition`
        // is 388, and at most 124 frames follow.
        const int count = std::min(input.GetLength() - done, hopSize_ - outputPosition);
        for (int channel = 0; channel < input_.GetChannelCount(); ++channel) {
            // The input is stored before output is written, so both may be the same block.
            std::copy_n(input[channel] + done, count, input_[channel] + position_);
            std::copy_n(output_[channel] + outputPosition, count, output[channel] + done);
        }
        done += count;
        position_ += count;
        if (position_ == frameSize_)
            ProcessFrame();
    }
}

bool VoAudioFFTProcessorCrossFade::IsSilent() const {
    constexpr float kThreshold = 0.0001f;
    // Sound stays in these buffers after the input has ended, so all of them count.
    return input_.IsSilent(kThreshold) && previousTail_.IsSilent(kThreshold) && output_.IsSilent(kThreshold);
}

void VoAudioFFTProcessorCrossFade::ProcessFrame() {
    for (int channel = 0; channel < input_.GetChannelCount(); ++channel) {
        float* frame = frameBuffer_.data();
        std::copy_n(input_[channel], frameSize_, frame);
        VoRealFFTForward(frameSize_, frame);
        changeSpectrum_(channel, frame, frameSize_);
        VoRealFFTInverse(frameSize_, frame);
        VoVectorScaleInPlace(frame, frameSize_, 2.0f / static_cast<float>(frameSize_));

        float* next = output_[channel] + hopSize_;
        // The order matters: the finished half moves to the front before `next` is overwritten,
        // and the old tail is mixed in before the new one replaces it. With 1024 frames, sound
        // comes out 1536 frames after it went in.
        std::copy_n(next, hopSize_, output_[channel]);
        VoVectorLinearCrossFade(next, previousTail_[channel], frame, hopSize_);
        std::copy_n(frame + hopSize_, hopSize_, previousTail_[channel]);
        std::copy_n(input_[channel] + hopSize_, hopSize_, input_[channel]);
    }
    position_ = hopSize_;
}
