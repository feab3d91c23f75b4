#pragma once

#include "host/sound/sound_reader.h"
#include "host/sound/wave_writer.h"

#include <condition_variable>
#include <deque>
#include <exception>
#include <mutex>
#include <thread>
#include <vector>

/// A queue that passes buffers of sound from one thread to another. It has space for two seconds of sound. If
/// it is full, `Push` waits. A shorter queue would make live recorders wait too long, and they would drop
/// samples.
class VoSoundQueue {
public:
    /// Adds the sound in `buffer`, and waits for space if necessary. Afterwards, `buffer` is empty or
    /// contains an old sound, whose memory the caller can reuse. Returns false if the queue is closed.
    bool Push(VoSound& buffer);
    /// Moves the next sound to `buffer`, and waits for one if necessary. Returns false if the queue is empty
    /// and closed. The old contents of `buffer` stay in the queue, so that `Push` can reuse their memory.
    bool Pop(VoSound& buffer);
    /// Closes the queue for new buffers, because the sound has ended or because `exception` was thrown.
    void Close(std::exception_ptr exception = {});
    /// Throws the exception that was passed to `Close`, if there is one.
    void ThrowIfFailed();

private:
    bool HasSpaceFor(const VoSound& buffer) const;

    std::mutex mutex_;
    std::condition_variable stateChanged_;
    std::deque<VoSound> buffers_;
    std::vector<VoSound> recycledBuffers_; ///< buffers to reuse, because allocating new ones is slow
    std::int64_t sampleCount_ = 0;         ///< in `buffers_`
    bool isClosed_ = false;
    std::exception_ptr exception_;
};

/// A thread that reads the next buffers of a sound while the caller processes the current one.
class VoReaderThread {
public:
    VoReaderThread(VoSoundReader& reader, int bufferLength);
    ~VoReaderThread() { queue_.Close(); }

    /// Returns the next sound in `buffer`, which is empty at the end. Throws an exception if reading failed.
    void Read(VoSound& buffer);

private:
    VoSoundQueue queue_;
    std::jthread thread_;
};

/// A thread that writes the previous buffers of a sound while the caller produces the next one.
class VoWriterThread {
public:
    explicit VoWriterThread(VoWaveWriter& writer);
    ~VoWriterThread() { queue_.Close(); }

    /// Queues the sound in `buffer` for writing. Afterwards, `buffer` is empty or contains an old sound,
    /// whose memory the caller can reuse. Throws an exception if writing failed.
    void Write(VoSound& buffer);
    /// Waits until all buffers are written. Throws an exception if writing failed. Call this function after
    /// the last `Write`.
    void WaitUntilWritten();

private:
    VoSoundQueue queue_;
    std::jthread thread_;
};
