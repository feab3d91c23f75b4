/*
 * Moves sound between threads through a queue with as many places as parts_ has. A producer waits
 * in Put while it is full, a consumer waits in Take while it is empty, and End wakes both.
 * VoReadingThread and VoWritingThread pass their exceptions through the queue to the caller. The
 * threads use queue_ at once, so it must be constructed before thread_.
 */
#include "host/sound_threads.h"

#include "core/error/exception.h"

bool VoSoundQueue::Put(VoSound& part) {
    std::unique_lock guard(mutex_);
    changed_.wait(guard, [this] { return count_ < parts_.size() || hasEnded_; });
    if (hasEnded_)
        return false;
    // The swap hands an old part back for reuse. With 4 places, first_ 3 and count_ 2, the new
    // part goes to place 1.
    std::swap(part, parts_[(first_ + count_++) % parts_.size()]);
    changed_.notify_all();
    return true;
}

bool VoSoundQueue::Take(VoSound& part) {
    std::unique_lock guard(mutex_);
    changed_.wait(guard, [this] { return count_ > 0 || hasEnded_; });
    // Tests count_ and not hasEnded_, so that parts queued before End still come out.
    if (count_ == 0)
        return false;
    std::swap(part, parts_[first_]);
    first_ = (first_ + 1) % parts_.size();
    --count_;
    changed_.notify_all();
    return true;
}

void VoSoundQueue::End(std::exception_ptr failure) {
    const std::scoped_lock guard(mutex_);
    hasEnded_ = true;
    if (failure)
        failure_ = failure;
    changed_.notify_all();
}

void VoSoundQueue::ThrowFailure() {
    const std::scoped_lock guard(mutex_);
    if (failure_)
        std::rethrow_exception(failure_);
}

VoReadingThread::VoReadingThread(VoSoundReader& file, int framesAtOnce)
    : thread_([this, &file, framesAtOnce] {
          try {
              VoSound part;
              do
                  file.Read(part, framesAtOnce);
              while (part.GetLength() > 0 && queue_.Put(part));
              queue_.End();
          } catch (...) {
              queue_.End(std::current_exception());
          }
      }) {}

void VoReadingThread::Read(VoSound& part) {
    if (queue_.Take(part))
        return;
    queue_.ThrowFailure();
    part.Resize(0);
}

// The first opening happens in the caller's thread, where its exception arrives. Each round then
// opens the file anew, and a round without sound ends the loop.
VoRoundReader::VoRoundReader(const std::string& path)
    : thread_([this, path, file = VoSoundReader(path)]() mutable {
          constexpr int kFramesAtOnce = 1 << 15;
          try {
              VoSound part;
              for (bool hasSound = true; hasSound; file = VoSoundReader(path)) {
                  hasSound = false;
                  for (file.Read(part, kFramesAtOnce); part.GetLength() > 0; file.Read(part, kFramesAtOnce)) {
                      hasSound = true;
                      if (!queue_.Put(part))
                          return;
                  }
              }
          } catch (const VoException&) {
          }
          queue_.End();
      }) {}

VoWritingThread::VoWritingThread(VoWaveWriter& file)
    : thread_([this, &file] {
          try {
              for (VoSound part; queue_.Take(part);)
                  file.Write(part);
          } catch (...) {
              queue_.End(std::current_exception());
          }
      }) {}

void VoWritingThread::Write(VoSound& part) {
    if (!queue_.Put(part))
        queue_.ThrowFailure();
}

void VoWritingThread::Finish() {
    // The thread still writes what is queued; after join its last failure can't be missed.
    queue_.End();
    thread_.join();
    queue_.ThrowFailure();
}
