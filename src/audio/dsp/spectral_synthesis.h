#pragma once

#include <functional>

/// Fills `out` with the sound of successive spectra of `size` floats each, packed as `VoRealFFTForward`
/// leaves them. `getSpectrum(i, spectrum)` writes one of them, in ascending order; only one is there at a time.
///
/// Each spectrum sounds for `size` frames, from the middle of which it fades into the next one. The sound
/// starts within 16 frames: without a click, but with its attack. Allocates, so it is not for the audio thread.
void VoSynthesizeFromSpectra(float* out, int frames, int size,
                             const std::function<void(int index, float* spectrum)>& getSpectrum);
