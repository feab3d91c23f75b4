#include "host/sound/sound_threads.h"

#include <filesystem>

namespace {

/// A sound file that begins anew at its end, as it is by then.
class RoundFile {
public:
    explicit RoundFile(const std::string& path) : path_(path), time_(GetTime()), file_(path) {}

    /// Empty while there is nothing to read.
    void Read(VoSound& part) {
        try {
            if (!file_ || IsOverwritten())
                file_.emplace(path_);
            ReadPart(part);
            if (part.GetLength() == 0) {
                file_.emplace(path_);
                ReadPart(part);
            }
        } catch (...) { // nobody would catch it in this thread
            file_.reset();
            part.Resize(0);
        }
    }

private:
    std::filesystem::file_time_type GetTime() const {
        std::error_code error;
        return std::filesystem::last_write_time(path_, error);
    }
    /// Programs that write over a sound don't ask who reads it, and samples of another format are noise.
    bool IsOverwritten() {
        const auto time = GetTime();
        std::error_code error;
        return std::exchange(time_, time) != time && std::filesystem::exists(path_, error) &&
               !VoSoundReader(path_).HasFormatOf(*file_);
    }
    void ReadPart(VoSound& part) {
        // Two thirds of a second, also at high rates, unless many channels would take much memory for it.
        constexpr int kFramesAtOnce = 1 << 15, kMostSamples = 1 << 20;
        const int frames = std::min(file_->GetSampleRate() / 3 * 2, kMostSamples / file_->GetChannelCount());
        file_->Read(part, std::max(frames, kFramesAtOnce));
        if (!std::exchange(isWarned_, isWarned_ || !file_->GetWarning().IsEmpty()))
            file_->Warn();
    }

    std::string path_;
    std::filesystem::file_time_type time_;
    std::optional<VoSoundReader> file_;
    bool isWarned_ = false;
};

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

VoRoundReader::VoRoundReader(const std::string& path)
    : thread_([this, file = RoundFile(path)]() mutable {
          for (VoSound part, last;;) {
              file.Read(part);
              if (part.GetLength() == 0)
                  part = last;
              if (part.GetLength() == 0)
                  break;
              last = part;
              if (!queue_.Put(part))
                  return;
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
    queue_.End();
    thread_.join();
    queue_.ThrowFailure();
}
