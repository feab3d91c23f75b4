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

    int GetChannelCount() const { return channelCount_; }
    int GetSampleRate() const { return sampleRate_; }
    /// Fills a block with what comes next. Where the sound goes on in another format, as a file may that was exported
    /// anew, there is silence until somebody follows it.
    void Play(VoChannels block);
    /// Takes the format in which the sound goes on. Nobody plays meanwhile.
    void FollowFormat();
    VoNotifyEvent& GetFormatEvent() { return formatChanged_; }
    /// An instrument has other settings. If it plays another file by now, the note makes way for the next. For the
    /// user-interface thread.
    void FollowSettings();
    /// As many seconds, in the format in which they begin.
    VoSampleBuffer Play(double seconds);

private:
    void Start();
    bool HasFormat() const;
    void NextPart();
    void PlayVoice(VoChannels block);

    VoHostPlugin& plugin_;
    const bool isInstrument_;
    std::unique_ptr<VoRoundReader> file_; ///< brings the next part; null when the sound is there as a whole
    VoSound sound_;
    std::size_t position_ = 0;
    int channelCount_ = 0;
    int sampleRate_ = 0;
    VoNotifyEvent formatChanged_;

    void* voice_ = nullptr; ///< one after the other
    // Notes are as old as what the plug-in has told by then, counted.
    int voiceAge_ = 0;
    std::atomic<int> oldestAge_ = 0; ///< older notes play another file than the next will
    int followedAge_ = 0;
    VoString playedFile_;   ///< as the settings name it
    VoByteBuffer settings_; ///< that were followed
};
