#pragma once

#include "host/sound/plugin_player.h"

#include <memory>

/// Plays the sound of a player on the audio device. Without a device, the player runs silently at the same
/// speed until one is available. The device is reopened whenever the format of the sound changes.
///
/// The program can't use SDL's audio for other sounds, because the outputs start and end it. The program
/// must also handle SDL's events, as `VoHostScreen` does. Otherwise SDL 3 wouldn't report lost devices.
class VoHostAudioOutput : public VoEventTarget {
public:
    explicit VoHostAudioOutput(VoHostPluginPlayer& player);
    ~VoHostAudioOutput() override { Close(); }
    VoHostAudioOutput(const VoHostAudioOutput&) = delete;
    VoHostAudioOutput& operator=(const VoHostAudioOutput&) = delete;

private:
    class Device;

    void Open();
    void Close();

    VoHostPluginPlayer& player_;
    std::shared_ptr<Device> device_;
};
