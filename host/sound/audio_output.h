#pragma once

#include "host/sound/plugin_player.h"

#include <span>

/// Plays the sound of a player on the audio device. Without a device, the player runs silently at the same
/// speed. The device is reopened whenever the format of the sound changes.
class VoHostAudioOutput : public VoEventTarget {
public:
    explicit VoHostAudioOutput(VoHostPluginPlayer& player);
    ~VoHostAudioOutput() override { Close(); }
    VoHostAudioOutput(const VoHostAudioOutput&) = delete;
    VoHostAudioOutput& operator=(const VoHostAudioOutput&) = delete;

private:
    void Open();
    void Close();
    /// Renders the next interleaved samples. Called by the thread of the audio device.
    void FillBuffer(std::span<float> interleaved);

    VoHostPluginPlayer& player_;
    VoSampleBuffer block_; ///< rendered by the player, not interleaved yet
    std::uint32_t deviceId_ = 0;
};
