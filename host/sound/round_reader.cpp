#include "host/sound/round_reader.h"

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

} // namespace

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
