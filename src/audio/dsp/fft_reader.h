#pragma once

#include "audio/dsp/real_fft.h"
#include "audio/dsp/signal_window.h"
#include "core/memory/memory_hooks.h"

#include <array>

/// Cuts running sound into frames and hands on the spectrum of each: what an analyser draws.
///
/// The longer a frame, the finer the bins and the later a change shows. Feeding doesn't allocate, and how the
/// sound is cut into blocks makes no difference.
class VoAudioFFTReader : public VoObject {
public:
    /// Frames of 4096 samples without overlap, under a Hann window.
    VoAudioFFTReader();

    /// Frames get as long as the window: a power of two from 4 to `kVoMaxFFTSize`. Samples that wait for
    /// their frame are kept as far as it holds them.
    void ExchangeWindow(VoSignalWindow& window);
    int GetFFTSize() const { return window_.GetLength(); }
    const VoSignalWindow& GetWindow() const { return window_; }
    /// The part of a frame, from 0 to less than 1, that the next one starts with.
    void SetOverlap(double overlap);

    void Feed(const float* samples, int count);
    void FeedSilence(int count);

protected:
    /// Gets every spectrum, packed as `VoRealFFTForward` leaves it, during the call that fed the last sample.
    virtual void OnSpectrum(int size, const float* spectrum) = 0;

private:
    /// Counts samples that were put at the end of the frame, and analyses it when it is full.
    void Advance(int count);

    std::array<float, kVoMaxFFTSize> frame_;
    std::array<float, kVoMaxFFTSize> spectrum_;
    int fill_ = 0; ///< samples in `frame_`
    double overlap_ = 0;
    VoSignalWindow window_;
};
