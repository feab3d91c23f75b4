#pragma once

#include "host/sound/round_reader.h"
#include "host/sound/sound_loop.h"

/// Sound that goes round through an effect.
class VoHostEffectLoop final : public VoHostSoundLoop {
public:
    /// Without a sound there is silence, in two channels.
    VoHostEffectLoop(VoHostPlugin& plugin, VoSound sound);
    /// A file is heard as it is by then, also when it is exported anew.
    VoHostEffectLoop(VoHostPlugin& plugin, const std::string& path);

    using VoHostSoundLoop::Play;
    void Play(VoChannels block) override;
    void FollowFormat() override;

private:
    void Start();
    bool HasFormat() const;
    void NextPart();

    std::unique_ptr<VoRoundReader> file_; ///< brings the next part; null when the sound is there as a whole
    VoSound sound_;
    std::size_t position_ = 0;
};
