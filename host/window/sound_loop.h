#pragma once

#include "audio/dsp/sample_buffer.h"
#include "host/library.h"

/// Sound that goes round through an effect, or the voices of an instrument, a piece at a time.
class VoHostSoundLoop {
public:
    /// Without a sound there is silence, in two channels at 44100 Hz.
    VoHostSoundLoop(VoHostPlugin& plugin, bool isInstrument, VoSampleBuffer sound);
    ~VoHostSoundLoop();
    VoHostSoundLoop(const VoHostSoundLoop&) = delete;
    VoHostSoundLoop& operator=(const VoHostSoundLoop&) = delete;

    int GetChannelCount() const { return sound_.GetChannelCount(); }
    int GetSampleRate() const { return sound_.GetSampleRate(); }
    /// Fills a block with what comes next.
    void Play(VoChannels block);
    VoSampleBuffer Play(double seconds);

private:
    void PlayVoice(VoChannels block);

    VoHostPlugin& plugin_;
    const bool isInstrument_;
    VoSampleBuffer sound_;
    int position_ = 0;
    void* voice_ = nullptr; ///< one after the other
};
