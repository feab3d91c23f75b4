#pragma once

#include "audio/dsp/channels.h"

/// Leads from an old sound to a new one, which settles a little before it is heard.
class VoFade {
public:
    void Start() { left_ = kSettling + kLength; }
    void Stop() { left_ = 0; }

    /// Frames in which the old sound is still heard.
    int GetLeft() const { return left_; }
    /// The old sound's share in one of them, from 1 to 0.
    double GetOldShare(int frame) const;
    /// Moves on by frames that have sounded.
    void Advance(int frames) { left_ -= frames; }

    /// Puts the old sound's share into the next frames of the new one, and moves on.
    void Mix(const VoChannels& oldSound, VoChannels sound);

private:
    static constexpr int kSettling = 256;
    static constexpr int kLength = 256;

    int left_ = 0;
};
