#pragma once

#include "host/sound/plugin_player.h"

#include <span>

/// Plays the sound of a player on the audio device. Without a device, the player runs silently at the same
/// speed until one is available. The device is reopened whenever the format of the sound changes.
class VoHostAudioOutput : public VoEventTarget {
public:
    explicit VoHostAudioOutput(VoHostPluginPlayer& player);
    ~VoHostAudioOutput() override { Close(); }
    VoHostAudioOutput(const VoHostAudioOutput&) = delete;
    VoHostAudioOutput& operator=(const VoHostAudioOutput&) = delete;

private:
    void Open();
    void Close();
    /// Returns whether nothing is audible because there is no device, or because it has stopped working.
    bool IsDeviceMissing() const;
    /// Renders the next interleaved samples. Called by the thread of the audio device.
    void FillBuffer(std::span<float> interleaved);

    VoHostPluginPlayer& player_;
    VoSampleBuffer block_; ///< rendered by the player, not interleaved yet
    std::uint32_t deviceId_ = 0;
    bool isSilent_ = false;            ///< whether SDL's silent device is open
    int missingFrames_ = 0;            ///< how long the device has been missing
    VoNotifyEvent deviceMissingEvent_; ///< fired by the thread of the audio device
};
