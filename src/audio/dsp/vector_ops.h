#pragma once

/// Functions for arithmetic on arrays of samples, which all voices and effects use.
///
/// An output may be the same array as an input, but arrays must not overlap partially. The results don't
/// depend on the alignment of the arrays or on the size of the blocks. If `count` is below 1, the functions
/// do nothing.

/// out = in * gain
void VoVectorScale(float* out, const float* in, int count, float gain);
/// out += in * gain
void VoVectorScaleAdd(float* out, const float* in, int count, float gain);
void VoVectorScaleInPlace(float* data, int count, float gain);
/// out0 = out1 = in * gain
void VoVectorScaleToTwo(float* out0, float* out1, const float* in, int count, float gain);
void VoVectorScaleAddToTwo(float* out0, float* out1, const float* in, int count, float gain);

/// out = a * b
void VoVectorMultiply(float* out, const float* a, const float* b, int count);

/// out = in * envelope * gain
void VoVectorScaleByEnvelope(float* out, const float* in, const float* envelope, int count, float gain);
void VoVectorScaleByEnvelopeAdd(float* out, const float* in, const float* envelope, int count, float gain);
void VoVectorScaleByEnvelopeToTwo(float* out0, float* out1, const float* in, const float* envelope, int count,
                                  float gain);
void VoVectorScaleByEnvelopeAddToTwo(float* out0, float* out1, const float* in, const float* envelope,
                                     int count, float gain);

/// Pans a stereo signal as `VoPanMatrix` describes.
void VoVectorPanStereo(float* out0, float* out1, const float* in0, const float* in1, int count, float gain,
                       float pan);
void VoVectorPanStereoAdd(float* out0, float* out1, const float* in0, const float* in1, int count, float gain,
                          float pan);
void VoVectorPanStereoByEnvelope(float* out0, float* out1, const float* in0, const float* in1,
                                 const float* envelope, int count, float gain, float pan);
void VoVectorPanStereoByEnvelopeAdd(float* out0, float* out1, const float* in0, const float* in1,
                                    const float* envelope, int count, float gain, float pan);

/// out = a * gainA + b * gainB
void VoVectorCrossFade(float* out, const float* a, float gainA, const float* b, float gainB, int count);

/// Crossfades linearly from one signal to another. The gain of `to` is 0 at the first sample, and would reach
/// 1 at the sample after the last one.
void VoVectorLinearCrossFade(float* out, const float* from, const float* to, int count);

/// Adds the samples in double precision. `VoVectorSumOfSquares` works in the same way.
float VoVectorSum(const float* data, int count);
float VoVectorSumOfSquares(const float* data, int count);
/// Returns the largest absolute value, or 0 if there are no samples. Ignores NaNs.
float VoVectorPeak(const float* data, int count);
/// Returns the largest sample, or 0 if none is positive. Ignores NaNs.
float VoVectorMaximum(const float* data, int count);
