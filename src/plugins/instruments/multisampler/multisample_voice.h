#pragma once

#include "audio/plugin/voice.h"
#include "plugins/common/playhead.h"
#include "plugins/instruments/multisampler/track_mix.h"

#include <memory>
#include <span>

/// What to play at a loudness from 0 to 1: the softest group that isn't softer. Groups go from soft to loud.
const VoMultiSample::Group& VoFindGroup(std::span<const VoMultiSample::Group> groups, double loudness);

/// Plays all tracks of a record together.
class VoMultiSampleVoice final : public VoVoice {
public:
    /// Volumes and pans stay for the whole note as they are now. Tracks that are switched on or off meanwhile fade:
    /// `mix` outlives the voice.
    VoMultiSampleVoice(std::shared_ptr<const VoMultiSample> multisample, int record, VoPlayhead playhead,
                       double gain, const VoTrackMix& mix, int sampleRate);

    bool Render(VoChannels output) override;

private:
    /// Plays the whole record from now on if it is there by now.
    void FollowLoader();
    void MixTrack(std::size_t track, int begin, VoChannels output) const;

    std::shared_ptr<const VoMultiSample> multisample_;
    const VoMultiSampleRecord& record_;
    VoPlayhead playhead_;
    const VoTrackMix& mix_;
    int fadeFrames_;
    std::array<float, VoMultiSample::kMaxTracks> gains_;
    std::array<float, VoMultiSample::kMaxTracks> pans_;
    std::array<int, VoMultiSample::kMaxTracks> fades_; ///< how far each track has faded in
    bool isWhole_;                                     ///< what plays is the whole record
    int joining_ = 0;                                  ///< frames in which the beginning still fades into it
};
