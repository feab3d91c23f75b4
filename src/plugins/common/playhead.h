#pragma once

#include "audio/envelope/envelope_computer.h"

#include <optional>

/// The position of a voice in its sound, and the volume curve that the user has drawn. For each block, pass
/// the position, the step and the envelope to `VoRenderSampleToChannels` or `VoMixSampleToChannels`. Then
/// call `Advance`.
class VoPlayhead {
public:
    /// Starts at frame `position` of a sound with `length` frames. A negative position starts with silence.
    /// `step` is the number of frames of the sound for each frame of the output, and must be greater than 0.
    /// The volume curve extends over the whole sound at any pitch.
    VoPlayhead(double position, double step, int length, const VoEnvelopeData& volume);

    double GetPosition() const { return position_; }
    double GetStep() const { return step_; }
    /// Returns null if the volume is always 1.
    const VoEnvelopeComputer* GetEnvelope() const { return envelope_ ? &*envelope_ : nullptr; }

    /// Moves the position by `frames` frames of the output. Returns false if the sound has ended, or stays
    /// silent from here on.
    bool Advance(int frames) { return (position_ += frames * step_) < endPosition_; }

private:
    double position_;
    double step_;
    double endPosition_;
    std::optional<VoEnvelopeComputer> envelope_;
};
