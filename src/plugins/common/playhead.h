#pragma once

#include "audio/envelope/envelope_computer.h"

#include <optional>

/// Where a voice is in the sound that it plays, and how loud the user's volume curve makes it there. Hand its
/// position, step and envelope to `VoRenderSampleToChannels` or `VoMixSampleToChannels`, then call `Advance`.
class VoPlayhead {
public:
    /// Starts at frame `position` of a sound of `length` frames; before frame 0 is silence. `step` is how
    /// many frames of the sound go by with each frame of the output, more than 0. The
    /// volume curve runs over the whole sound and stays with it at any pitch.
    VoPlayhead(double position, double step, int length, const VoEnvelopeData& volume);

    double GetPosition() const { return position_; }
    double GetStep() const { return step_; }
    /// Null where the volume is 1 all along.
    const VoEnvelopeComputer* GetEnvelope() const { return envelope_ ? &*envelope_ : nullptr; }

    /// Moves on by that many frames of the output. False once the sound is over, or will stay silent.
    bool Advance(int frames) { return (position_ += frames * step_) < end_; }

private:
    double position_;
    double step_;
    double end_;
    std::optional<VoEnvelopeComputer> envelope_;
};
