#pragma once

#include "host/sound/sound_reader.h"
#include "host/sound/wave_writer.h"

#include <condition_variable>
#include <deque>
#include <exception>
#include <mutex>
#include <thread>
#include <vector>

/// Hands the parts of a sound from one thread to another. Whoever is ahead waits, so that only a few parts are there at
/// any time; they go round and are filled again. Two seconds always find room: recorders drop what has to wait.
class VoSoundQueue {
public:
    /// Answers false when nobody takes them any more.
    bool Put(VoSound& part);
    /// Answers false after the last.
    bool Take(VoSound& part);
    /// No more are put or taken, because that was the last, or because something failed.
    void End(std::exception_ptr failure = {});
    /// Raises what the other thread has met.
    void ThrowFailure();

private:
    bool HasRoomFor(const VoSound& part) const;

    std::mutex mutex_;
    std::condition_variable changed_;
    std::deque<VoSound> parts_;
    std::vector<VoSound> used_; ///< to be filled again: new ones would take as long as an effect
    std::int64_t samples_ = 0;  ///< in all parts
    bool hasEnded_ = false;
    std::exception_ptr failure_;
};

/// Reads the next parts of a sound while the last one is still in use.
class VoReadingThread {
public:
    VoReadingThread(VoSoundReader& file, int framesAtOnce);
    ~VoReadingThread() { queue_.End(); }

    /// Empty after the end.
    void Read(VoSound& part);

private:
    VoSoundQueue queue_;
    std::jthread thread_;
};

/// Writes the last parts of a sound while the next one is made.
class VoWritingThread {
public:
    explicit VoWritingThread(VoWaveWriter& file);
    ~VoWritingThread() { queue_.End(); }

    /// Leaves something else in the part.
    void Write(VoSound& part);
    /// Returns when all is written.
    void Finish();

private:
    VoSoundQueue queue_;
    std::jthread thread_;
};
