#include "host/window/sound_loop.h"

#include "audio/plugin/stream_plugin.h"

VoHostSoundLoop::VoHostSoundLoop(VoHostPlugin& plugin, bool isInstrument, VoSampleBuffer sound)
    : plugin_(plugin), isInstrument_(isInstrument), sound_(std::move(sound)) {
    if (sound_.GetLength() == 0)
        sound_.SetFormat(2, 44100, 44100, true);
    plugin_.Call(isInstrument_ ? 200 : 100, GetChannelCount(), GetSampleRate());
}

VoHostSoundLoop::~VoHostSoundLoop() {
    if (voice_)
        plugin_.Call(204, &voice_);
}

void VoHostSoundLoop::Play(VoChannels block) {
    block.Clear();
    if (isInstrument_) {
        PlayVoice(block);
        return;
    }
    for (int frame = 0; frame < block.GetLength(); ++frame) {
        for (int channel = 0; channel < block.GetChannelCount(); ++channel)
            block[channel][frame] = sound_[channel][position_];
        position_ = (position_ + 1) % sound_.GetLength();
    }
    std::array<float*, kVoMaxChannels> channels{};
    for (int channel = 0; channel < block.GetChannelCount(); ++channel)
        channels[static_cast<std::size_t>(channel)] = block[channel];
    plugin_.Call(101, channels.data(), channels.data(), block.GetLength());
}

void VoHostSoundLoop::PlayVoice(VoChannels block) {
    if (!voice_) {
        VoStreamRequest request{0, {}, {1, 1}, 1, 1, &voice_};
        if (plugin_.Call(201, &request) != 0) {
            voice_ = nullptr; // there is nothing to play
            return;
        }
    }
    std::array<float*, kVoMaxChannels> channels{};
    for (int channel = 0; channel < block.GetChannelCount(); ++channel)
        channels[static_cast<std::size_t>(channel)] = block[channel];
    if (plugin_.Call(202, channels.data(), block.GetLength(), &voice_) == 1) {
        plugin_.Call(204, &voice_);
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
