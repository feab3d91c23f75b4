#include "host/sound/sound_threads.h"

namespace {

constexpr std::size_t kFewParts = 4;

std::int64_t CountSamples(const VoSound& part) {
    return std::int64_t{part.GetLength()} * part.GetChannelCount();
}

} // namespace

bool VoSoundQueue::HasRoomFor(const VoSound& part) const {
    constexpr std::int64_t kReserve = 2;           // seconds
    constexpr std::int64_t kMostSamples = 1 << 24; // in formats that nobody records
    const std::int64_t reserve = kReserve * part.sampleRate * part.GetChannelCount();
    return parts_.size() < kFewParts || samples_ < std::min(reserve, kMostSamples);
}

bool VoSoundQueue::Put(VoSound& part) {
    std::unique_lock guard(mutex_);
    changed_.wait(guard, [&] { return HasRoomFor(part) || hasEnded_; });
    if (hasEnded_)
        return false;
    samples_ += CountSamples(part);
    std::swap(part, parts_.emplace_back());
    if (!used_.empty()) {
        part = std::move(used_.back());
        used_.pop_back();
    }
    changed_.notify_all();
    return true;
}

bool VoSoundQueue::Take(VoSound& part) {
    std::unique_lock guard(mutex_);
    changed_.wait(guard, [this] { return !parts_.empty() || hasEnded_; });
    if (parts_.empty())
        return false;
    if (used_.size() < kFewParts)
        used_.push_back(std::move(part));
    part = std::move(parts_.front());
    parts_.pop_front();
    samples_ -= CountSamples(part);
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
    queue_.End();
    thread_.join();
    queue_.ThrowFailure();
}
