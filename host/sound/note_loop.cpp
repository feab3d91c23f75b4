/*
 * Plays an instrument plug-in as a series of voices, one after the other. Play renders the current
 * voice and ends it when the plug-in reports its end or when the sound has changed since the voice
 * started. FollowSettings detects such changes and passes them on through fileChange_, which Play
 * compares with the change count from the start of the voice.
 */
#include "host/sound/note_loop.h"

#include "audio/plugin/stream_plugin.h"
#include "core/stream/memory_stream.h"
#include "core/text/formatter.h"
#include "plugins/vo_audio_plugins.h"

VoHostNoteLoop::VoHostNoteLoop(VoHostPlugin& plugin) : VoHostSoundLoop(plugin) {
    channelCount_ = 2;
    sampleRate_ = 44100;
    plugin.Call(kVoSetVoiceFormat, channelCount_, sampleRate_);
    FollowSettings();
    plugin.GetNotifiedEvent().Connect(*this, [this] { FollowSettings(); });
}

VoHostNoteLoop::~VoHostNoteLoop() {
    if (voice_)
        plugin_.Call(kVoEndVoice, &voice_);
}

void VoHostNoteLoop::Play(VoChannels block) {
    block.Clear();
    if (!voice_) {
        // Taken before the voice starts, so that a change during the start also makes it outdated.
        // A voice from count 5 ends once fileChange_ is 6.
        voiceStart_ = plugin_.GetChangeCount();
        VoStreamRequest request{0, {}, {1, 1}, 1, 1, &voice_};
        if (plugin_.Call(kVoStartVoice, &request) != 0) {
            voice_ = nullptr; // there is nothing to play
            return;
        }
    }
    const auto channels = GetPointers(block);
    const bool hasEnded = plugin_.Call(kVoRenderVoice, channels.data(), block.GetLength(), &voice_) == 1;
    const bool isOutdated = voiceStart_ < fileChange_;
    if (isOutdated)
        block.Fade(0, 1, block.GetLength(), 0);
    if (hasEnded || isOutdated) {
        plugin_.Call(kVoEndVoice, &voice_);
        voice_ = nullptr;
    }
}

void VoHostNoteLoop::FollowSettings() {
    const int now = plugin_.GetChangeCount();
    // A notification without a new count must stop here, because its unchanged settings would pass
    // for a new sound below.
    if (std::exchange(followed_, now) == now)
        return;
    VoXMLItem settings("settings");
    plugin_.Call(kVoSaveSettings, &settings);
    const VoString file = VoFormat("{0}/{1}/{2}", settings.GetAttribute("CustomSamplePath"),
                                   settings.GetAttribute("subpath"), settings.GetAttribute("filename"));
    VoMemoryStream text;
    settings.Write(text);
    // What is told but doesn't show in the settings is another sound by the same name.
    const bool isSame = std::exchange(settings_, text.GetBlock()) == text.GetBlock();
    if (std::exchange(file_, file) != file || isSame)
        fileChange_ = now;
}
