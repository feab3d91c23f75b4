#pragma once

/// The arithmetic of sample arrays: every voice and effect ends in these loops.
///
/// An output may be the very array of an input, but no array may overlap another in part. Results don't
/// depend on where arrays lie in memory nor on how a signal is cut into blocks. A count below 1 does nothing.

/// out = in * gain
void VoVectorScale(float* out, const float* in, int count, float gain);
/// out += in * gain
void VoVectorScaleAdd(float* out, const float* in, int count, float gain);
void VoVectorScaleInPlace(float* data, int count, float gain);
/// One signal on two channels.
void VoVectorScaleToTwo(float* out0, float* out1, const float* in, int count, float gain);
void VoVectorScaleAddToTwo(float* out0, float* out1, const float* in, int count, float gain);

/// out = a * b
void VoVectorMultiply(float* out, const float* a, const float* b, int count);

/// out = in * env * gain
void VoVectorScaleByEnvelope(float* out, const float* in, const float* env, int count, float gain);
void VoVectorScaleByEnvelopeAdd(float* out, const float* in, const float* env, int count, float gain);
void VoVectorScaleByEnvelopeToTwo(float* out0, float* out1, const float* in, const float* env, int count,
                                  float gain);
void VoVectorScaleByEnvelopeAddToTwo(float* out0, float* out1, const float* in, const float* env, int count,
                                     float gain);

/// Moves a stereo signal between the speakers as `VoPanMatrix` says.
void VoVectorPanStereo(float* out0, float* out1, const float* in0, const float* in1, int count, float gain,
                       float pan);
void VoVectorPanStereoAdd(float* out0, float* out1, const float* in0, const float* in1, int count, float gain,
                          float pan);
void VoVectorPanStereoByEnvelope(float* out0, float* out1, const float* in0, const float* in1,
                                 const float* env, int count, float gain, float pan);
void VoVectorPanStereoByEnvelopeAdd(float* out0, float* out1, const float* in0, const float* in1,
                                    const float* env, int count, float gain, float pan);

/// out = a * gainA + b * gainB
void VoVectorCrossFade(float* out, const float* a, float gainA, const float* b, float gainB, int count);

/// A straight fade from one signal to the other. The first sample is all `from`, the one after the last would
/// be all `to`.
void VoVectorFade(float* out, const float* from, const float* to, int count);

/// The sums are added up in double precision.
float VoVectorSum(const float* data, int count);
float VoVectorSumOfSquares(const float* data, int count);
/// The largest magnitude, 0 without samples. Skips what is not a number.
float VoVectorPeak(const float* data, int count);
/// The largest sample, never below 0. Skips what is not a number.
float VoVectorMaximum(const float* data, int count);
