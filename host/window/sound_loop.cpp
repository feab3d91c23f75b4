/*
 * Feeds a plug-in block by block: an effect gets a sound that starts again at its end, an
 * instrument renders one voice after another. The plug-in is told a format only in FollowFormat,
 * so when a file's next part has another one, Play stays silent until that is called.
 * FollowSettings runs on the user-interface thread and reaches the playing code through the atomic
 * oldestAge_, which makes PlayVoice drop older voices.
 */
#include "host/window/sound_loop.h"

#include "audio/plugin/stream_plugin.h"
#include "core/stream/memory_stream.h"
#include "core/text/formatter.h"
#include "plugins/vo_audio_plugins.h"

#include <filesystem>

VoHostSoundLoop::VoHostSoundLoop(VoHostPlugin& plugin, bool isInstrument, VoSound sound)
    : plugin_(plugin), isInstrument_(isInstrument), sound_(std::move(sound)) {
    Start();
}

VoHostSoundLoop::VoHostSoundLoop(VoHostPlugin& plugin, const std::string& path)
    : plugin_(plugin), isInstrument_(false) {
    std::error_code error;
    // Pipes and devices may not be readable a second time, so their sound is loaded whole and
    // repeated from memory. A missing path isn't "other" and goes to the reader.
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
        // One second of silence. Play needs at least one frame, because it reads a sample before
        // it checks for the end.
        sound_.Resize(sound_.sampleRate);
    }
    FollowFormat();
}

VoHostSoundLoop::~VoHostSoundLoop() {
    // The plug-in has to outlive this object, which only refers to it.
    if (voice_)
        plugin_.Call(kVoEndVoice, &voice_);
}

bool VoHostSoundLoop::HasFormat() const {
    return channelCount_ == std::min(sound_.GetChannelCount(), kVoMaxChannels) &&
           sampleRate_ == sound_.sampleRate;
}

void VoHostSoundLoop::FollowFormat() {
    if (HasFormat())
        return;
    channelCount_ = std::min(sound_.GetChannelCount(), kVoMaxChannels);
    sampleRate_ = sound_.sampleRate;
    plugin_.Call(isInstrument_ ? kVoSetVoiceFormat : kVoSetEffectFormat, channelCount_, sampleRate_);
}

void VoHostSoundLoop::Play(VoChannels block) {
    block.Clear();
    if (isInstrument_) {
        PlayVoice(block);
        return;
    }
    // The format is checked for each frame because NextPart can change it within the block. The
    // remaining frames then stay cleared.
    for (int frame = 0; frame < block.GetLength() && HasFormat(); ++frame) {
        for (int channel = 0; channel < block.GetChannelCount(); ++channel)
            block[channel][frame] = sound_.channels[channel][position_];
        if (++position_ == sound_.channels[0].size())
            NextPart();
    }
    std::array<float*, kVoMaxChannels> channels{};
    for (int channel = 0; channel < block.GetChannelCount(); ++channel)
        channels[channel] = block[channel];
    // The effect works in place, with the same channels as input and output.
    plugin_.Call(kVoProcess, channels.data(), channels.data(), block.GetLength());
}

void VoHostSoundLoop::NextPart() {
    position_ = 0;
    if (!file_)
        return;
    file_->Read(sound_);
    if (VoWindowsConfiguration* const windows = VoGetWindowsConfiguration(); windows && !HasFormat())
        formatChanged_.Fire(*windows, {});
}

void VoHostSoundLoop::FollowSettings() {
    // Counted before the settings are saved, so that a notification arriving meanwhile still
    // counts as new in the next call.
    const int age = plugin_.GetNotifications();
    VoXMLItem settings("settings");
    plugin_.Call(kVoSaveSettings, &settings);
    const VoString file = VoFormat("{0}/{1}/{2}", settings.GetAttribute("CustomSamplePath"),
                                   settings.GetAttribute("subpath"), settings.GetAttribute("filename"));
    VoMemoryStream text;
    settings.Write(text);
    const VoByteBuffer old = std::exchange(settings_, text.GetBlock());
    const bool isTold = std::exchange(followedAge_, age) != age;
    // What is told but doesn't show in the settings is a file of the same name, in another folder.
    if (std::exchange(playedFile_, file) != file || (isTold && old == settings_))
        oldestAge_ = age;
}

void VoHostSoundLoop::PlayVoice(VoChannels block) {
    if (!voice_) {
        // Taken before the start: a voice that begins during a change counts as old rather than as
        // new.
        voiceAge_ = plugin_.GetNotifications();
        VoStreamRequest request{0, {}, {1, 1}, 1, 1, &voice_};
        if (plugin_.Call(kVoStartVoice, &request) != 0) {
            voice_ = nullptr; // there is nothing to play
            return;
        }
    }
    std::array<float*, kVoMaxChannels> channels{};
    for (int channel = 0; channel < block.GetChannelCount(); ++channel)
        channels[channel] = block[channel];
    const bool hasEnded = plugin_.Call(kVoRenderVoice, channels.data(), block.GetLength(), &voice_) == 1;
    // A voice from age 3 is outdated once oldestAge_ is 5; one started at age 5 plays on.
    const bool isOutdated = voiceAge_ < oldestAge_;
    if (isOutdated)
        block.Fade(0, 1, block.GetLength(), 0);
    if (hasEnded || isOutdated) {
        plugin_.Call(kVoEndVoice, &voice_);
        // The next block starts a new voice.
        voice_ = nullptr;
    }
}

VoSampleBuffer VoHostSoundLoop::Play(double seconds) {
    constexpr int kBlock = 512;
    FollowFormat();
    VoSampleBuffer result;
    result.SetFormat(GetChannelCount(), GetSampleRate(), static_cast<int>(seconds * GetSampleRate()), true);
    // One second at 44100 Hz takes 86 blocks of 512 frames and a last one of 68.
    for (int start = 0; start < result.GetLength(); start += kBlock)
        Play(result.GetPart(start, std::min(kBlock, result.GetLength() - start)));
    return result;
}
