#pragma once

#include "audio/dsp/sample_buffer.h"

#include <functional>
#include <vector>

/// A processor that computes the spectrum of the sound, lets a function change it, and converts it back. So
/// any frequency response is possible.
///
/// The sound is divided into frames that overlap by half and crossfade into each other. The latency is one
/// and a half frames. If the function changes nothing, the output equals the input.
///
/// The frames aren't windowed. If the function changes neighboring bins very differently, a click is smeared
/// over its whole frame, and wraps around from the end of the frame to its start.
class VoAudioFFTProcessorCrossFade {
public:
    /// A function that changes the spectrum of one frame of a channel. The spectrum has the format of
    /// `VoRealFFTForward`.
    using SpectrumFunction = std::function<void(int channel, float* spectrum, int size)>;

    /// Creates a processor that calls `changeSpectrum` for each frame. `frameSize` must be a power of two
    /// from 2 to `kVoMaxFFTSize`.
    VoAudioFFTProcessorCrossFade(int frameSize, SpectrumFunction changeSpectrum);

    /// Sets the number of channels and clears all sound. Allocates memory, in contrast to `Process`.
    void SetFormat(int channelCount);
    /// Processes a block. `input` and `output` must have the same length, and the number of channels that
    /// `SetFormat` has set. They may be the same buffer.
    void Process(const VoChannels& input, VoChannels output);
    /// Returns the latency in sample frames, not in FFT frames.
    int GetLatency() const { return frameSize_ + hopSize_; }
    /// Returns whether the output stays silent as long as the input is silent.
    bool IsSilent() const;

private:
    void ProcessFrame();

    int frameSize_;
    int hopSize_;
    SpectrumFunction changeSpectrum_;
    VoSampleBuffer input_;        ///< next FFT frame: second half of the previous frame, then new sound
    VoSampleBuffer previousTail_; ///< second half of the previous result, which fades into the next one
    VoSampleBuffer output_;       ///< the half frame that is output now, then the next half frame
    std::vector<float> frameBuffer_;
    int position_ = 0; ///< position in `input_` where new sound is written, in sample frames
};
