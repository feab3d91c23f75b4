#pragma once

#include "audio/dsp/sample_buffer.h"
#include "core/event/event.h"
#include "host/library.h"

#include <array>

/// What a plug-in lets hear without an end, a piece at a time.
class VoHostSoundLoop {
public:
    virtual ~VoHostSoundLoop() = default;
    VoHostSoundLoop(const VoHostSoundLoop&) = delete;
    VoHostSoundLoop& operator=(const VoHostSoundLoop&) = delete;

    int GetChannelCount() const { return channelCount_; }
    int GetSampleRate() const { return sampleRate_; }
    /// Fills a block with what comes next. Where the sound goes on in another format, there is silence until somebody
    /// follows it.
    virtual void Play(VoChannels block) = 0;
    /// As many seconds, in the format in which they begin.
    VoSampleBuffer Play(double seconds);
    /// Takes the format in which the sound goes on. Nobody plays meanwhile.
    virtual void FollowFormat() {}
    VoNotifyEvent& GetFormatEvent() { return formatChanged_; }

protected:
    explicit VoHostSoundLoop(VoHostPlugin& plugin) : plugin_(plugin) {}

    static std::array<float*, kVoMaxChannels> GetPointers(VoChannels block);

    VoHostPlugin& plugin_;
    int channelCount_ = 0;
    int sampleRate_ = 0;
    VoNotifyEvent formatChanged_;
};
