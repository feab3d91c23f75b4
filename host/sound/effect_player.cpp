/*
 * Copies a sound frame by frame into each block and has the effect process the block in place.
 * `sound_` is the whole sound or the buffer last read from the file, and `position_` is the next
 * frame in it. `channelCount_` and `sampleRate_` hold what the plug-in was last told.
 */
#include "host/sound/effect_player.h"

#include "plugins/vo_audio_plugins.h"

#include <filesystem>

VoHostEffectPlayer::VoHostEffectPlayer(VoHostPlugin& plugin, VoSound sound)
    : VoHostPluginPlayer(plugin), sound_(std::move(sound)) {
    PrepareSound();
}

VoHostEffectPlayer::VoHostEffectPlayer(VoHostPlugin& plugin, const std::string& path)
    : VoHostPluginPlayer(plugin) {
    std::error_code error;
    // A pipe can't be read again from its start, so such a source is read once and then repeated
    // from memory.
    if (path == "-" || std::filesystem::is_other(path, error)) {
        sound_ = VoReadSoundFile(path);
    } else {
        fileReader_ = std::make_unique<VoLoopingSoundReader>(path);
        fileReader_->Read(sound_);
    }
    PrepareSound();
}

void VoHostEffectPlayer::PrepareSound() {
    // Render needs at least one frame, because it reads before it compares `position_` with the
    // length.
    if (sound_.GetLength() == 0) {
        sound_.channels.resize(2);
        sound_.Resize(sound_.sampleRate);
    }
    UpdateFormat();
}

bool VoHostEffectPlayer::IsFormatCurrent() const {
    return channelCount_ == std::min(sound_.GetChannelCount(), kVoMaxChannels) &&
           sampleRate_ == sound_.sampleRate;
}

void VoHostEffectPlayer::UpdateFormat() {
    if (IsFormatCurrent())
        return;
    channelCount_ = std::min(sound_.GetChannelCount(), kVoMaxChannels);
    sampleRate_ = sound_.sampleRate;
    plugin_.Call(kVoSetEffectFormat, channelCount_, sampleRate_);
}

void VoHostEffectPlayer::Render(VoChannels block) {
    block.Clear();
    // The format is checked for each frame, because ReadNextBuffer can change it in the middle of
    // a block.
    for (int frame = 0; frame < block.GetLength() && IsFormatCurrent(); ++frame) {
        for (int channel = 0; channel < block.GetChannelCount(); ++channel)
            block[channel][frame] = sound_.channels[channel][position_];
        if (++position_ == sound_.channels[0].size())
            ReadNextBuffer();
    }
    const auto channels = GetChannelPointers(block);
    plugin_.Call(kVoProcess, channels.data(), channels.data(), block.GetLength());
}

void VoHostEffectPlayer::ReadNextBuffer() {
    position_ = 0;
    if (!fileReader_)
        return;
    fileReader_->Read(sound_);
    // This only reports the change. The plug-in keeps the old format until UpdateFormat is called.
    if (VoWindowsConfiguration* const windows = VoGetWindowsConfiguration(); windows && !IsFormatCurrent())
        formatChangedEvent_.Fire(*windows, {});
}
