#pragma once

#include "host/sound/looping_sound_reader.h"
#include "host/sound/plugin_player.h"

/// Plays a sound through an effect, in an endless loop.
class VoHostEffectPlayer final : public VoHostPluginPlayer {
public:
    /// Plays `sound`. If it is empty, plays silence with two channels.
    VoHostEffectPlayer(VoHostPlugin& plugin, VoSound sound);
    /// Plays a sound file. If another program replaces the file, continues with the new version.
    VoHostEffectPlayer(VoHostPlugin& plugin, const std::string& path);

    using VoHostPluginPlayer::Render;
    void Render(VoChannels block) override;
    void UpdateFormat() override;

private:
    void PrepareSound();
    bool IsFormatCurrent() const;
    void ReadNextBuffer();

    /// Reads the file in small buffers. Null if `sound_` contains the whole sound.
    std::unique_ptr<VoLoopingSoundReader> fileReader_;
    VoSound sound_;
    std::size_t position_ = 0;
};
