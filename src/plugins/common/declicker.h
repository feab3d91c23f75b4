#pragma once

#include "audio/dsp/channels.h"

/// Hides the jump in an effect's output where new settings begin to count.
///
/// The block after them starts where the one before was heading, and fades into what it really holds. That
/// holds for the very first block too: it starts from silence. Blocks of less than 32 frames are too short to
/// hide anything.
class VoDeclicker {
public:
    void ExpectJump() { isJumpExpected_ = true; }
    /// Every block of the effect has to pass.
    void Process(VoChannels block);

    /// Does the same for an effect that only starts like this, with its first block.
    static void StartFromSilence(VoChannels block);

private:
    struct Tail {
        double last = 0.0;
        double beforeLast = 0.0;
    };

    Tail tails_[kVoMaxChannels]; ///< of the block before
    bool isJumpExpected_ = false;
};
