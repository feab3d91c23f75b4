#pragma once

/// The largest number of samples that the FFT can transform.
constexpr int kVoMaxFFTSize = 32768;

/// Transforms `size` samples into their spectrum, in place. `size` must be a power of two from 2 to
/// `kVoMaxFFTSize`.
///
/// The spectrum consists of `size` floats:
/// - Element 0 is the bin at 0 Hz.
/// - Element 1 is the bin at half the sample rate.
/// - Elements 2k and 2k + 1 are the cosine and the sine part of bin k, for k from 1 to size / 2 - 1.
///
/// The bins aren't normalized: a cosine or sine wave with amplitude 1 gives size / 2 in its bin.
///
/// The transforms allocate no memory, so the audio thread may call them. Several threads may do so at the
/// same time. Each call needs 128 KB of stack.
void VoRealFFTForward(int size, float* data);

/// Transforms a spectrum from `VoRealFFTForward` back into samples, in place. The result is the original
/// samples times size / 2, so the caller must scale it.
void VoRealFFTInverse(int size, float* data);
