/*
 * Hands sound buffers from one thread to another through a bounded queue, guarded by one mutex and
 * one condition variable. A reader thread fills its queue until the source returns an empty
 * buffer; a writer thread drains its own; the caller works at the other end. An exception on the
 * worker thread closes the queue and is rethrown in the caller's thread.
 */
#include "host/sound/sound_threads.h"

namespace {

constexpr std::size_t kMinBuffers = 4;

std::int64_t CountSamples(const VoSound& buffer) {
    return std::int64_t{buffer.GetLength()} * buffer.GetChannelCount();
}

} // namespace

bool VoSoundQueue::HasSpaceFor(const VoSound& buffer) const {
    constexpr std::int64_t kBufferedSeconds = 2;
    constexpr std::int64_t kMaxSamples = 1 << 24; // 64 MB; only unusual formats reach this limit
    // At 48000 Hz in stereo, the limit is 2 * 48000 * 2 = 192000 samples. It is compared before
    // the new buffer is added, so the last one may exceed it.
    const std::int64_t maxSamplesByTime = kBufferedSeconds * buffer.sampleRate * buffer.GetChannelCount();
    return buffers_.size() < kMinBuffers || sampleCount_ < std::min(maxSamplesByTime, kMaxSamples);
}

bool VoSoundQueue::Push(VoSound& buffer) {
    std::unique_lock guard(mutex_);
    stateChanged_.wait(guard, [&] { return HasSpaceFor(buffer) || isClosed_; });
    if (isClosed_)
        return false;
    // Counts before the swap, which leaves `buffer` empty.
    sampleCount_ += CountSamples(buffer);
    std::swap(buffer, buffers_.emplace_back());
    if (!recycledBuffers_.empty()) {
        buffer = std::move(recycledBuffers_.back());
        recycledBuffers_.pop_back();
    }
    stateChanged_.notify_all();
    return true;
}

bool VoSoundQueue::Pop(VoSound& buffer) {
    std::unique_lock guard(mutex_);
    stateChanged_.wait(guard, [this] { return !buffers_.empty() || isClosed_; });
    // Sound queued before closing is still delivered.
    if (buffers_.empty())
        return false;
    if (recycledBuffers_.size() < kMinBuffers)
        recycledBuffers_.push_back(std::move(buffer));
    buffer = std::move(buffers_.front());
    buffers_.pop_front();
    sampleCount_ -= CountSamples(buffer);
    stateChanged_.notify_all();
    return true;
}

void VoSoundQueue::Close(std::exception_ptr exception) {
    const std::scoped_lock guard(mutex_);
    isClosed_ = true;
    // A later `Close` without an exception keeps the stored one.
    if (exception)
        exception_ = exception;
    stateChanged_.notify_all();
}

void VoSoundQueue::ThrowIfFailed() {
    const std::scoped_lock guard(mutex_);
    if (exception_)
        std::rethrow_exception(exception_);
}

VoReaderThread::VoReaderThread(VoSoundReader& reader, int bufferLength)
    : thread_([this, &reader, bufferLength] {
          try {
              VoSound buffer;
              // `Push` returns false once the destructor closes the queue, so the thread ends and
              // can be joined.
              do
                  reader.Read(buffer, bufferLength);
              while (buffer.GetLength() > 0 && queue_.Push(buffer));
              queue_.Close();
          } catch (...) {
              queue_.Close(std::current_exception());
          }
      }) {}

void VoReaderThread::Read(VoSound& buffer) {
    if (queue_.Pop(buffer))
        return;
    queue_.ThrowIfFailed();
    buffer.Resize(0);
}

VoWriterThread::VoWriterThread(VoWaveWriter& writer)
    : thread_([this, &writer] {
          try {
              for (VoSound buffer; queue_.Pop(buffer);)
                  writer.Write(buffer);
          } catch (...) {
              queue_.Close(std::current_exception());
          }
      }) {}

void VoWriterThread::Write(VoSound& buffer) {
    if (!queue_.Push(buffer))
        queue_.ThrowIfFailed();
}

void VoWriterThread::WaitUntilWritten() {
    // Closing lets the thread finish the queued buffers. Only after the join is it certain whether
    // the last of them failed.
    queue_.Close();
    thread_.join();
    queue_.ThrowIfFailed();
}
