#pragma once

#include "audio/dsp/sample_buffer.h"
#include "core/event/event.h"
#include "host/library.h"

#include <array>

/// The base class of players. A player renders the sound of a plug-in endlessly, one block at a time.
class VoHostPluginPlayer {
public:
    virtual ~VoHostPluginPlayer() = default;
    VoHostPluginPlayer(const VoHostPluginPlayer&) = delete;
    VoHostPluginPlayer& operator=(const VoHostPluginPlayer&) = delete;

    int GetChannelCount() const { return channelCount_; }
    int GetSampleRate() const { return sampleRate_; }
    /// Renders the next block. After a change of the sound's format, blocks are silent until `UpdateFormat`
    /// is called.
    virtual void Render(VoChannels block) = 0;
    /// Calls `UpdateFormat`, and renders the next `seconds` of the sound.
    VoSampleBuffer Render(double seconds);
    /// Adopts the current format of the sound. No other thread may call `Render` at the same time.
    virtual void UpdateFormat() {}
    VoNotifyEvent& GetFormatChangedEvent() { return formatChangedEvent_; }

protected:
    explicit VoHostPluginPlayer(VoHostPlugin& plugin) : plugin_(plugin) {}

    static std::array<float*, kVoMaxChannels> GetChannelPointers(VoChannels block);

    VoHostPlugin& plugin_;
    int channelCount_ = 0;
    int sampleRate_ = 0;
    VoNotifyEvent formatChangedEvent_;
};
