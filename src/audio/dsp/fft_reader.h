#pragma once

#include "audio/dsp/real_fft.h"
#include "audio/dsp/signal_window.h"
#include "core/memory/memory_hooks.h"

#include <array>

/// A base class for analyzers. It divides a stream of sound into frames and computes the spectrum of each
/// frame.
///
/// Longer frames give a finer frequency resolution, but show changes later. The spectra don't depend on the
/// size of the blocks that are passed to `Feed`. `Feed` doesn't allocate memory.
class VoAudioFFTReader : public VoObject {
public:
    /// Creates a reader with frames of 4096 samples, a Hann window and no overlap.
    VoAudioFFTReader();

    /// Swaps the current window function with `window`. The length of the new window becomes the frame size,
    /// and must be a power of two from 4 to `kVoMaxFFTSize`. Samples of the unfinished frame are kept as far
    /// as they fit into the new size.
    void SwapWindow(VoSignalWindow& window);
    int GetFFTSize() const { return window_.GetLength(); }
    const VoSignalWindow& GetWindow() const { return window_; }
    /// Sets how much consecutive frames overlap, as a fraction of a frame from 0 to 1 (exclusive).
    void SetOverlap(double overlap);

    void Feed(const float* samples, int count);
    void FeedSilence(int count);

protected:
    /// Receives the spectrum of each frame, in the format of `VoRealFFTForward`. `Feed` and `FeedSilence`
    /// call this function.
    virtual void OnSpectrum(int size, const float* spectrum) = 0;

private:
    /// Adds `count` to the number of samples in the frame. If the frame is full, computes its spectrum and
    /// starts the next frame.
    void OnSamplesAdded(int count);

    std::array<float, kVoMaxFFTSize> frame_;
    std::array<float, kVoMaxFFTSize> spectrum_;
    int sampleCount_ = 0; ///< number of samples that `frame_` contains so far
    double overlap_ = 0;
    VoSignalWindow window_;
};
