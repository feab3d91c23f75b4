#pragma once

/// Fills `out` with the sound of successive spectra of `size` floats each, packed as `VoRealFFTForward`
/// leaves them.
///
/// Each spectrum sounds for `size` frames, from the middle of which it fades into the next one. The sound
/// starts within 16 frames: without a click, but with its attack. At least one spectrum is needed, and for
/// longer sounds one less than there are halves of a frame in `frames`. Allocates, so it is not for the audio
/// thread.
void VoSynthesizeFromSpectra(float* out, int frames, const float* spectra, int size);
