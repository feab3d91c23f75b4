#include "host/window/sound_loop.h"

#include "audio/plugin/stream_plugin.h"
#include "plugins/vo_audio_plugins.h"

#include <filesystem>

VoHostSoundLoop::VoHostSoundLoop(VoHostPlugin& plugin, bool isInstrument, VoSound sound)
    : plugin_(plugin), isInstrument_(isInstrument), sound_(std::move(sound)) {
    Start();
}

VoHostSoundLoop::VoHostSoundLoop(VoHostPlugin& plugin, const std::string& path)
    : plugin_(plugin), isInstrument_(false) {
    std::error_code error;
    if (path == "-" || std::filesystem::is_other(path, error)) {
        sound_ = VoReadSoundFile(path);
    } else {
        file_ = std::make_unique<VoRoundReader>(path);
        file_->Read(sound_);
    }
    Start();
}

void VoHostSoundLoop::Start() {
    if (sound_.GetLength() == 0) {
        sound_.channels.resize(2);
        sound_.Resize(sound_.sampleRate);
    }
    plugin_.Call(isInstrument_ ? kVoSetVoiceFormat : kVoSetEffectFormat, GetChannelCount(), GetSampleRate());
}

VoHostSoundLoop::~VoHostSoundLoop() {
    if (voice_)
        plugin_.Call(kVoEndVoice, &voice_);
}

void VoHostSoundLoop::Play(VoChannels block) {
    block.Clear();
    if (isInstrument_) {
        PlayVoice(block);
        return;
    }
    for (int frame = 0; frame < block.GetLength(); ++frame) {
        for (int channel = 0; channel < block.GetChannelCount(); ++channel)
            block[channel][frame] = sound_.channels[channel][position_];
        if (++position_ < sound_.channels[0].size())
            continue;
        position_ = 0;
        if (file_)
            file_->Read(sound_);
    }
    std::array<float*, kVoMaxChannels> channels{};
    for (int channel = 0; channel < block.GetChannelCount(); ++channel)
        channels[channel] = block[channel];
    plugin_.Call(kVoProcess, channels.data(), channels.data(), block.GetLength());
}

void VoHostSoundLoop::PlayVoice(VoChannels block) {
    if (!voice_) {
        VoStreamRequest request{0, {}, {1, 1}, 1, 1, &voice_};
        if (plugin_.Call(kVoStartVoice, &request) != 0) {
            voice_ = nullptr; // there is nothing to play
            return;
        }
    }
    std::array<float*, kVoMaxChannels> channels{};
    for (int channel = 0; channel < block.GetChannelCount(); ++channel)
        channels[channel] = block[channel];
    if (plugin_.Call(kVoRenderVoice, channels.data(), block.GetLength(), &voice_) == 1) {
        plugin_.Call(kVoEndVoice, &voice_);
        voice_ = nullptr;
    }
}

VoSampleBuffer VoHostSoundLoop::Play(double seconds) {
    constexpr int kBlock = 512;
    VoSampleBuffer result;
    result.SetFormat(GetChannelCount(), GetSampleRate(), static_cast<int>(seconds * GetSampleRate()), true);
    for (int start = 0; start < result.GetLength(); start += kBlock)
        Play(result.GetPart(start, std::min(kBlock, result.GetLength() - start)));
    return result;
}
