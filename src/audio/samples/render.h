#pragma once

#include "audio/dsp/sample_buffer.h"

class VoEnvelopeComputer;

/// Writes a part of a recorded sound to a block. The first frame comes from `position` in the sound, and each
/// further frame from `step` frames later. `gain` is linear. Before and after the sound, the block is silent.
///
/// - A `step` of 1 copies whole frames. Any other step changes the pitch: the sound is interpolated, and ends
///   one frame earlier, because interpolation needs a next frame.
/// - If the sound has fewer channels than the block, its channels are repeated. Additional channels of the
///   sound are ignored.
/// - `pan` only affects blocks with two channels. It works as in `VoVectorPanStereo`.
/// - `envelope` may be null. Its x counts the frames of the sound, so its shape fits the sound at any pitch.
///
/// Returns the position for the next block.
double VoRenderSampleToChannels(VoChannels output, const VoSampleBuffer& sound, double position, double step,
                                float gain, float pan, const VoEnvelopeComputer* envelope);
/// Works like `VoRenderSampleToChannels`, but adds the sound to the block.
double VoMixSampleToChannels(VoChannels output, const VoSampleBuffer& sound, double position, double step,
                             float gain, float pan, const VoEnvelopeComputer* envelope);
