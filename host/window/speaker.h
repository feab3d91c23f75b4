#pragma once

#include "core/thread/thread.h"
#include "host/window/sound_loop.h"

/// Lets a sound loop run at its own speed, heard where the machine has a sound device.
class VoHostSpeaker {
public:
    explicit VoHostSpeaker(VoHostSoundLoop& loop);
    ~VoHostSpeaker();
    VoHostSpeaker(const VoHostSpeaker&) = delete;
    VoHostSpeaker& operator=(const VoHostSpeaker&) = delete;

private:
    std::uint32_t device_ = 0;
    VoThread silent_; ///< takes the sound where there is no device
};
