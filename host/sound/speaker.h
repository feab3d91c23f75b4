#pragma once

#include "host/sound/sound_loop.h"

#include <span>

/// Lets a sound loop run at its own speed, heard where the machine has a sound device. When the sound goes on in another
/// format, the device begins anew.
class VoHostSpeaker : public VoEventTarget {
public:
    explicit VoHostSpeaker(VoHostSoundLoop& loop);
    ~VoHostSpeaker() override { Close(); }
    VoHostSpeaker(const VoHostSpeaker&) = delete;
    VoHostSpeaker& operator=(const VoHostSpeaker&) = delete;

private:
    void Open();
    void Close();
    /// On the device's thread: one frame after the other.
    void Play(std::span<float> samples);

    VoHostSoundLoop& loop_;
    VoSampleBuffer block_; ///< of the loop
    std::uint32_t device_ = 0;
};
