#pragma once

#include <functional>

/// Computes sound from a series of spectra. Calls `getSpectrum(index, spectrum)` with the index 0, 1, 2 and
/// so on. This function must write `size` floats to `spectrum`, in the format of `VoRealFFTForward`.
///
/// Each spectrum gives `size` frames of sound. The second half of them crossfades into the first half of the
/// next spectrum's sound. The first 16 frames fade in to prevent a click.
///
/// Don't call this function on the audio thread, because it allocates memory.
void VoSynthesizeFromSpectra(float* out, int frames, int size,
                             const std::function<void(int index, float* spectrum)>& getSpectrum);
