#pragma once

#include "audio/dsp/sample_buffer.h"

class VoEnvelopeComputer;

/// Fills a block with a recorded sound: its frame i is the sound at `position + i * step`, `gain` times as
/// loud, and silence where the sound doesn't reach. Positions count the sound's frames. A step of 1 plays
/// whole frames, as they are; any other reads between the frames, up to the last but one.
///
/// A sound with fewer channels than the block repeats them; surplus ones aren't heard. A pan counts only
/// between two channels, and as in `VoVectorPanStereo`. An envelope runs over the frames of the sound and so
/// stays with what it shapes at any pitch; null is none.
///
/// Answers the position at which the next block goes on.
double VoRenderSampleToChannels(VoChannels output, const VoSampleBuffer& sound, double position, double step,
                                float gain, float pan, const VoEnvelopeComputer* envelope);
/// The same, added to what the block holds.
double VoMixSampleToChannels(VoChannels output, const VoSampleBuffer& sound, double position, double step,
                             float gain, float pan, const VoEnvelopeComputer* envelope);
