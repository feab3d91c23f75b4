/*
 * Fills each block from a sound that starts again at its end, then has the effect process it in
 * place. A sound held as a whole repeats from memory, while a regular file comes in parts through
 * NextPart. When a part has another format than the plug-in was told, Play adds only silence until
 * FollowFormat passes on the new one.
 */
#include "host/sound/effect_loop.h"

#include "plugins/vo_audio_plugins.h"

#include <filesystem>

VoHostEffectLoop::VoHostEffectLoop(VoHostPlugin& plugin, VoSound sound)
    : VoHostSoundLoop(plugin), sound_(std::move(sound)) {
    Start();
}

VoHostEffectLoop::VoHostEffectLoop(VoHostPlugin& plugin, const std::string& path) : VoHostSoundLoop(plugin) {
    std::error_code error;
    if (path == "-" || std::filesystem::is_other(path, error)) {
        sound_ = VoReadSoundFile(path);
    } else {
        file_ = std::make_unique<VoRoundReader>(path);
        file_->Read(sound_);
    }
    Start();
}

void VoHostEffectLoop::Start() {
    // Play reads a sample before it checks for the end, so the sound needs at least one frame. It
    // gets one second of silence.
    if (sound_.GetLength() == 0) {
        sound_.channels.resize(2);
        sound_.Resize(sound_.sampleRate);
    }
    FollowFormat();
}

bool VoHostEffectLoop::HasFormat() const {
    return channelCount_ == std::min(sound_.GetChannelCount(), kVoMaxChannels) &&
           sampleRate_ == sound_.sampleRate;
}

void VoHostEffectLoop::FollowFormat() {
    if (HasFormat())
        return;
    channelCount_ = std::min(sound_.GetChannelCount(), kVoMaxChannels);
    sampleRate_ = sound_.sampleRate;
    plugin_.Call(kVoSetEffectFormat, channelCount_, sampleRate_);
}

void VoHostEffectLoop::Play(VoChannels block) {
    block.Clear();
    // If another format arrives after 100 of 512 frames, the other 412 stay silent. NextPart has
    // set position_ to 0, so the new part is later heard from its start.
    for (int frame = 0; frame < block.GetLength() && HasFormat(); ++frame) {
        for (int channel = 0; channel < block.GetChannelCount(); ++channel)
            block[channel][frame] = sound_.channels[channel][position_];
        if (++position_ == sound_.channels[0].size())
            NextPart();
    }
    const auto channels = GetPointers(block);
    plugin_.Call(kVoProcess, channels.data(), channels.data(), block.GetLength());
}

void VoHostEffectLoop::NextPart() {
    position_ = 0;
    if (!file_)
        return;
    file_->Read(sound_);
    if (VoWindowsConfiguration* const windows = VoGetWindowsConfiguration(); windows && !HasFormat())
        formatChanged_.Fire(*windows, {});
}
