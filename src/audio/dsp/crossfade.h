#pragma once

#include "audio/dsp/for_each_block.h"
#include "audio/dsp/local_block.h"

#include <algorithm>
#include <cstdint>

/// A crossfade for effects whose settings change during playback. The sound with the old settings fades out
/// while the sound with the new settings fades in.
///
/// The new sound can be computed for a while before it fades in, so that filters and delays settle. If the
/// settings change during a crossfade, the change takes effect when the crossfade ends, even in the middle of
/// a block.
class VoCrossfade {
public:
    /// Returns the usual length of a crossfade in frames: 5.3 ms, but at least 256 frames. A shorter
    /// crossfade would be audible as a tick.
    static constexpr int GetDefaultLength(int sampleRate) {
        return static_cast<int>(std::max<std::int64_t>(256, std::int64_t{256} * sampleRate / 48000));
    }

    explicit VoCrossfade(int sampleRate = 0)
        : defaultLength_(GetDefaultLength(sampleRate)),
          longLength_(std::max(defaultLength_, sampleRate / 40)), length_(defaultLength_) {}

    /// Starts a crossfade after a settling time, in which the new sound is computed but not heard, so that
    /// filters and delays settle. The settling time is `settlingFrames`, but at least as long as the
    /// crossfade.
    void Start(int settlingFrames = 0) {
        length_ = defaultLength_;
        remaining_ = defaultLength_ + std::max(defaultLength_, settlingFrames);
    }
    /// Starts a crossfade that fades in the new sound immediately, without time for its filters to settle.
    void StartImmediately() { remaining_ = length_ = defaultLength_; }
    /// Starts a crossfade of 25 ms, which fades in the new sound immediately. Use this function for changes
    /// that would cause a thump in the bass with the usual length.
    void StartLongFade() { remaining_ = length_ = longLength_; }
    bool IsOver() const { return remaining_ == 0; }

    /// Processes a block with three functions of the effect:
    /// - `applyChanges()` applies changed settings. It is only called while no crossfade is running. If sound
    ///   is playing, it must also keep the old settings and start a crossfade.
    /// - `processOld(input, output)` computes the sound with the old settings.
    /// - `processNew(input, output)` computes the sound with the new settings.
    ///
    /// `output` may be the same block as `input`.
    template <class ApplyChanges, class ProcessOld, class ProcessNew>
    void Process(const VoChannels& input, VoChannels output, ApplyChanges applyChanges, ProcessOld processOld,
                 ProcessNew processNew);

    /// Works like `Process`, but lets the effect mix the old and the new sound itself. Calls
    /// `processFading(begin, end)` for frames within a crossfade, and `processNew(begin, end)` for all other
    /// frames. `end` is exclusive.
    template <class ApplyChanges, class ProcessFading, class ProcessNew>
    void ProcessSegments(int frames, ApplyChanges applyChanges, ProcessFading processFading,
                         ProcessNew processNew);
    /// Computes the gain of the old sound for each of the next `frames` frames. It falls from 1 to 0 during
    /// the crossfade.
    void ComputeOldGains(double* gains, int frames) const;
    /// Crossfades the next frames. The result replaces the content of `newSound`.
    void Mix(const VoChannels& oldSound, VoChannels newSound) const;

private:
    int defaultLength_; ///< frames
    int longLength_;    ///< frames
    int length_;        ///< length of the current crossfade in frames, without the settling time
    /// The number of frames until the crossfade ends. This includes the settling time, in which the new sound
    /// is computed but not heard.
    int remaining_ = 0;
};

template <class ApplyChanges, class ProcessOld, class ProcessNew>
void VoCrossfade::Process(const VoChannels& input, VoChannels output, ApplyChanges applyChanges,
                          ProcessOld processOld, ProcessNew processNew) {
    ProcessSegments(
        input.GetLength(), applyChanges,
        [&](int begin, int end) {
            const VoChannels in = input.GetBlock(begin, end - begin);
            const VoChannels out = output.GetBlock(begin, end - begin);
            const VoLocalBlock<kVoMaxBlockFrames> old(in.GetChannelCount(), in.GetLength());
            processOld(in, old);
            processNew(in, out);
            Mix(old, out);
        },
        [&](int begin, int end) {
            processNew(input.GetBlock(begin, end - begin), output.GetBlock(begin, end - begin));
        });
}

template <class ApplyChanges, class ProcessFading, class ProcessNew>
void VoCrossfade::ProcessSegments(int frames, ApplyChanges applyChanges, ProcessFading processFading,
                                  ProcessNew processNew) {
    for (int begin = 0; begin < frames;) {
        if (IsOver())
            applyChanges();
        if (IsOver()) {
            processNew(begin, frames);
            return;
        }
        const int end = std::min(frames, begin + std::min(remaining_, kVoMaxBlockFrames));
        processFading(begin, end);
        remaining_ -= end - begin;
        begin = end;
    }
}
