#pragma once

#include "host/sound/plugin_player.h"

#include <atomic>

/// Plays notes of an instrument, one after the other. When the instrument loads another sound file, the
/// current note fades out, and the next one plays the new file.
class VoHostInstrumentPlayer final : public VoHostPluginPlayer, public VoEventTarget {
public:
    explicit VoHostInstrumentPlayer(VoHostPlugin& plugin);
    ~VoHostInstrumentPlayer() override;

    using VoHostPluginPlayer::Render;
    void Render(VoChannels block) override;

private:
    void DetectFileChange();

    void* voice_ = nullptr;
    VoString samplePath_; ///< the sound file that the instrument plays
    VoByteBuffer settingsText_;
    // Values of `VoHostPlugin::GetSettingsChangeCount` at these times:
    // - `voiceSettingsVersion_`: when the current note started
    // - `checkedSettingsVersion_`: when `DetectFileChange` last read the settings
    // - `fileSettingsVersion_`: when `DetectFileChange` last found a new sound file
    int voiceSettingsVersion_ = 0, checkedSettingsVersion_ = -1;
    std::atomic<int> fileSettingsVersion_ = 0;
};
