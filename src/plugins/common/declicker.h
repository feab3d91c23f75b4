#pragma once

#include "audio/dsp/channels.h"

/// A filter for the output of an effect, which prevents the click that new settings can cause.
///
/// After `SmoothNextBlock`, the next block continues the previous block without a jump: it starts at a value
/// that is extrapolated from the last two samples, and fades into its actual sound. If there is no previous
/// block, it starts at 0. Blocks with fewer than 32 frames are too short for this, and stay unchanged.
class VoDeclicker {
public:
    void SmoothNextBlock() { smoothsNextBlock_ = true; }
    /// Processes the effect's output. Call this function for every block, because it also stores the last
    /// samples.
    void Process(VoChannels block);

    /// Smooths a block that follows silence, so that it starts at 0. Effects that need no other smoothing can
    /// call this function without creating a declicker.
    static void FadeInFromSilence(VoChannels block);

private:
    struct LastSamples {
        double last = 0.0;
        double secondLast = 0.0;
    };

    LastSamples lastSamples_[kVoMaxChannels]; ///< the end of the previous block
    bool smoothsNextBlock_ = false;
};
