#pragma once

#include "core/thread/thread.h"
#include "host/sound/sound_loop.h"

#include <optional>

/// Lets a sound loop run at its own speed, heard where the machine has a sound device. When the sound goes on in another
/// format, the device begins anew.
class VoHostSpeaker : public VoEventTarget {
public:
    explicit VoHostSpeaker(VoHostSoundLoop& loop);
    ~VoHostSpeaker() override { Stop(); }
    VoHostSpeaker(const VoHostSpeaker&) = delete;
    VoHostSpeaker& operator=(const VoHostSpeaker&) = delete;

private:
    void Start();
    void Stop();

    VoHostSoundLoop& loop_;
    std::uint32_t device_ = 0;
    std::optional<VoThread> silent_; ///< takes the sound where there is no device
};
