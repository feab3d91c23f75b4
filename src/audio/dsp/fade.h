#pragma once

#include "audio/dsp/local_block.h"
#include "audio/dsp/parts.h"

#include <algorithm>
#include <cstdint>

/// Leads an effect through changes while sound passes: the old sound fades into the new one, which settles a
/// little before it is heard. What changes meanwhile waits for the end of the fade, not for that of the block.
class VoFade {
public:
    /// How long a fade lasts that isn't heard as a tick: 5.3 ms, and no less than 256 frames.
    static constexpr int GetFrames(int sampleRate) {
        return static_cast<int>(std::max<std::int64_t>(256, std::int64_t{256} * sampleRate / 48000));
    }

    explicit VoFade(int sampleRate = 0)
        : usual_(GetFrames(sampleRate)), slow_(std::max(usual_, sampleRate / 40)), length_(usual_) {}

    /// `settling`: frames that the new sound needs for it, if they are more than usual.
    void Start(int settling = 0) {
        length_ = usual_;
        left_ = usual_ + std::max(usual_, settling);
    }
    /// The same where the new sound has nothing to settle.
    void StartSettled() { left_ = length_ = usual_; }
    /// The same in 25 ms, for what would thump in the bass.
    void StartSlowly() { left_ = length_ = slow_; }
    bool IsOver() const { return left_ == 0; }

    /// Sends a block through an effect; `output` may be `input`. Whenever nothing fades, `exchange` puts in
    /// place what has changed. Where something sounds, it keeps the old for `playOld` and calls `Start`.
    template <class Exchange, class PlayOld, class Play>
    void Process(const VoChannels& input, VoChannels output, Exchange exchange, PlayOld playOld, Play play);

    /// The same for an effect that has to mix old and new itself: calls `fade` and `play` with the first frame
    /// of each part and the one behind it.
    template <class Exchange, class Fade, class Play>
    void Walk(int frames, Exchange exchange, Fade fade, Play play);
    /// The old sound's share, from 1 to 0, in each frame of a part.
    void GetOldShares(double* shares, int frames) const;
    /// Puts that share of the old sound into a part of the new one.
    void Mix(const VoChannels& oldSound, VoChannels sound) const;

private:
    int usual_;    ///< frames that a fade lasts, as many as the new sound has to settle
    int slow_;     ///< frames that a slow one lasts
    int length_;   ///< frames that this one lasts
    int left_ = 0; ///< frames in which the old sound is still heard
};

template <class Exchange, class PlayOld, class Play>
void VoFade::Process(const VoChannels& input, VoChannels output, Exchange exchange, PlayOld playOld,
                     Play play) {
    Walk(
        input.GetLength(), exchange,
        [&](int begin, int end) {
            const VoChannels in = input.GetPart(begin, end - begin);
            const VoChannels out = output.GetPart(begin, end - begin);
            const VoLocalBlock<kVoPartFrames> old(in.GetChannelCount(), in.GetLength());
            playOld(in, old);
            play(in, out);
            Mix(old, out);
        },
        [&](int begin, int end) {
            play(input.GetPart(begin, end - begin), output.GetPart(begin, end - begin));
        });
}

template <class Exchange, class Fade, class Play>
void VoFade::Walk(int frames, Exchange exchange, Fade fade, Play play) {
    for (int begin = 0; begin < frames;) {
        if (IsOver())
            exchange();
        if (IsOver()) {
            play(begin, frames);
            return;
        }
        const int end = std::min(frames, begin + std::min(left_, kVoPartFrames));
        fade(begin, end);
        left_ -= end - begin;
        begin = end;
    }
}
