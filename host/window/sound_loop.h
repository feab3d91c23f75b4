#pragma once

#include "audio/dsp/sample_buffer.h"
#include "host/library.h"
#include "host/sound_threads.h"

/// Sound that goes round through an effect, or the voices of an instrument, a piece at a time.
class VoHostSoundLoop {
public:
    /// Without a sound there is silence, in two channels at 44100 Hz.
    VoHostSoundLoop(VoHostPlugin& plugin, bool isInstrument, VoSound sound);
    /// An effect that gets a file.
    VoHostSoundLoop(VoHostPlugin& plugin, const std::string& path);
    ~VoHostSoundLoop();
    VoHostSoundLoop(const VoHostSoundLoop&) = delete;
    VoHostSoundLoop& operator=(const VoHostSoundLoop&) = delete;

    int GetChannelCount() const { return std::min(sound_.GetChannelCount(), kVoMaxChannels); }
    int GetSampleRate() const { return sound_.sampleRate; }
    /// Fills a block with what comes next.
    void Play(VoChannels block);
    VoSampleBuffer Play(double seconds);

private:
    void Start();
    void PlayVoice(VoChannels block);

    VoHostPlugin& plugin_;
    const bool isInstrument_;
    std::unique_ptr<VoRoundReader> file_; ///< brings the next part; null when the sound is there as a whole
    VoSound sound_;
    std::size_t position_ = 0;
    void* voice_ = nullptr; ///< one after the other
};
