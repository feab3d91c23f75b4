#pragma once

#include "audio/dsp/sample_buffer.h"

#include <functional>
#include <vector>

/// Lets a function change the spectrum of running sound, for filters of any shape.
///
/// The sound is worked on in frames that overlap by half and fade into each other. It comes out one and a
/// half frames later, and unchanged where the function changes nothing. Frames are not windowed: a filter
/// whose curve is steeper than a few bins smears a click over the whole frame, and beyond its end back to the
/// start. A take begins as it does after silence.
class VoAudioFFTProcessorCrossFade {
public:
    /// Changes the spectrum of one frame of one channel, packed as `VoRealFFTForward` leaves it.
    using SpectrumFunction = std::function<void(int channel, float* spectrum, int size)>;

    /// `frameSize` is a power of two from 2 to `kVoMaxFFTSize`.
    VoAudioFFTProcessorCrossFade(int frameSize, SpectrumFunction change);

    /// Forgets all sound. Only this allocates.
    void SetFormat(int channelCount);
    /// Both have the format's channels and the same length; they may be the same buffers.
    void Process(const VoChannels& input, VoChannels output);
    /// In frames of sound.
    int GetLatency() const { return frameSize_ + half_; }
    /// Whether nothing more will come out by itself.
    bool IsSilent() const;

private:
    void ProcessFrame();

    int frameSize_;
    int half_;
    SpectrumFunction change_;
    VoSampleBuffer input_;  ///< the frame that fills up: half of the last one, then new sound
    VoSampleBuffer fading_; ///< second half of the last frame, which fades into the next one
    VoSampleBuffer output_; ///< half a frame that is being played, then the half after it
    std::vector<float> work_;
    int position_ = 0; ///< in `input_`
};
