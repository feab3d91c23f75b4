#pragma once

/// The largest size of the transforms below.
constexpr int kVoMaxFFTSize = 32768;

/// Turns `size` samples into their spectrum, in place. The size is a power of two from 2 to `kVoMaxFFTSize`.
///
/// The spectrum is packed into as many floats: first the sum of all samples (0 Hz), then that of the samples
/// with alternating signs (half the sample rate), then for every bin k between them, at 2k and 2k + 1, the
/// sum of the samples times the cosine and times the sine of that frequency. A cosine of amplitude 1 thus
/// gives size / 2.
///
/// Neither transform allocates or keeps anything; any number may run at once. Each takes 128 KB of stack.
void VoRealFFTForward(int size, float* data);

/// Turns such a spectrum back into samples, which come out size / 2 times as loud as they went in.
void VoRealFFTInverse(int size, float* data);
