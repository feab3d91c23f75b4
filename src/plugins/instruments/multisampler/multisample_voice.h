#pragma once

#include "audio/plugin/voice.h"
#include "plugins/common/playhead.h"
#include "plugins/instruments/multisampler/track_mix.h"

#include <memory>
#include <span>

/// Returns the softest velocity layer whose loudness is at least `rms`. If all are softer, returns the
/// loudest layer. The layers should be sorted from soft to loud.
const VoMultiSample::VelocityLayer& VoFindVelocityLayer(std::span<const VoMultiSample::VelocityLayer> layers,
                                                        double rms);

/// Plays a recording of a multisample. The recording has a track for each microphone. All tracks play at the
/// same time.
class VoMultiSampleVoice final : public VoVoice {
public:
    /// Copies the volumes and pans from `mix`, so that later changes don't affect the note. But tracks that
    /// are enabled or disabled later fade in or out.
    VoMultiSampleVoice(std::shared_ptr<const VoMultiSample> multisample, int recordIndex, VoPlayhead playhead,
                       double gain, std::shared_ptr<const VoTrackMix> mix, int sampleRate);

    bool Render(VoChannels output) override;

private:
    /// Replaces the preloaded start by the whole recording as soon as the loader thread has loaded it.
    void SwitchToWholeRecordIfLoaded();
    void MixTrack(std::size_t track, int begin, VoChannels output) const;

    std::shared_ptr<const VoMultiSample> multisample_;
    const VoMultiSampleRecord& record_;
    VoPlayhead playhead_;
    std::shared_ptr<const VoTrackMix> mix_;
    int fadeFrames_;
    std::array<float, VoMultiSample::kMaxTracks> gains_;
    std::array<float, VoMultiSample::kMaxTracks> pans_;
    /// The fade position of each track in frames, from 0 (silent) to `fadeFrames_` (full volume).
    std::array<int, VoMultiSample::kMaxTracks> fadePositions_;
    bool playsWholeRecord_;      ///< false while the preloaded start plays
    int remainingCrossfade_ = 0; ///< frames until the crossfade to the whole recording ends
};
