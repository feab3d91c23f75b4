/*
 * Keeps one voice of the instrument sounding and starts another when it ends or its sound file is
 * replaced. Render owns the voice, while DetectFileChange only watches the settings, at
 * construction and on each notification. They work together through `fileSettingsVersion_`, which
 * Render compares with the version its note started with.
 */
#include "host/sound/instrument_player.h"

#include "audio/plugin/stream_plugin.h"
#include "core/stream/memory_stream.h"
#include "core/text/formatter.h"
#include "plugins/vo_audio_plugins.h"

VoHostInstrumentPlayer::VoHostInstrumentPlayer(VoHostPlugin& plugin) : VoHostPluginPlayer(plugin) {
    channelCount_ = 2;
    sampleRate_ = 44100;
    plugin.Call(kVoSetVoiceFormat, channelCount_, sampleRate_);
    DetectFileChange();
    plugin.GetNotificationEvent().Connect(*this, [this] { DetectFileChange(); });
}

VoHostInstrumentPlayer::~VoHostInstrumentPlayer() {
    if (voice_)
        plugin_.Call(kVoEndVoice, &voice_);
}

void VoHostInstrumentPlayer::Render(VoChannels block) {
    block.Clear();
    if (!voice_) {
        // Taken before the start, so that a file change during the call makes the note outdated
        // instead of going unnoticed. A note started at 5 is replaced once `fileSettingsVersion_`
        // is 6.
        voiceSettingsVersion_ = plugin_.GetSettingsChangeCount();
        VoStreamRequest request{0, {}, {1, 1}, 1, 1, &voice_};
        if (plugin_.Call(kVoStartVoice, &request) != 0) {
            voice_ = nullptr; // the instrument has nothing to play, for example no sound file
            return;
        }
    }
    const auto channels = GetChannelPointers(block);
    const bool hasEnded = plugin_.Call(kVoRenderVoice, channels.data(), block.GetLength(), &voice_) == 1;
    const bool isOutdated = voiceSettingsVersion_ < fileSettingsVersion_;
    // The last block of the outdated note falls to silence over its whole length, as a sudden stop
    // would click.
    if (isOutdated)
        block.Fade(0, 1, block.GetLength(), 0);
    if (hasEnded || isOutdated) {
        plugin_.Call(kVoEndVoice, &voice_);
        voice_ = nullptr;
    }
}

void VoHostInstrumentPlayer::DetectFileChange() {
    const int version = plugin_.GetSettingsChangeCount();
    // A notification without a new change count must stop here. Its equal settings would otherwise
    // look like new file content.
    if (std::exchange(checkedSettingsVersion_, version) == version)
        return;
    VoXMLItem settings("settings");
    plugin_.Call(kVoSaveSettings, &settings);
    const VoString samplePath = VoFormat("{0}/{1}/{2}", settings.GetAttribute("CustomSamplePath"),
                                         settings.GetAttribute("subpath"), settings.GetAttribute("filename"));
    VoMemoryStream settingsText;
    settings.Write(settingsText);
    // If the plug-in reports a change, but its settings are the same, the sound file has new content.
    const bool areSettingsEqual =
        std::exchange(settingsText_, settingsText.GetBlock()) == settingsText.GetBlock();
    // With the same path but different text, another setting has changed, and the current note
    // goes on.
    if (std::exchange(samplePath_, samplePath) != samplePath || areSettingsEqual)
        fileSettingsVersion_ = version;
}
