#include "host/sound/round_reader.h"

#include <filesystem>

namespace {

/// A sound file that begins anew at its end, and when somebody begins to write it anew: to go on in a file that has
/// another format by now would be noise.
class RoundFile {
public:
    explicit RoundFile(const std::string& path) : path_(path), time_(GetTime()), file_(path) {}

    /// Half a second, or less at its end. Empty while there is nothing to read.
    void Read(VoSound& part) {
        try {
            if (file_)
                file_->Read(part, GetPartLength());
            if (IsBegunAnew() || !file_ || part.GetLength() == 0) {
                file_.emplace(path_);
                file_->Read(part, GetPartLength());
            }
        } catch (...) { // nobody would catch it in this thread
            file_.reset();
            part.Resize(0);
        }
    }

private:
    /// Once for each export, however long it takes: until it is done, one hears what is there.
    bool IsBegunAnew() {
        const auto last = std::exchange(time_, GetTime());
        const bool wasWritten = std::exchange(isWritten_, time_ != last);
        return isWritten_ && !wasWritten;
    }
    std::filesystem::file_time_type GetTime() const {
        std::error_code error;
        return std::filesystem::last_write_time(path_, error);
    }
    int GetPartLength() const { return std::max(file_->GetSampleRate() / 2, 1); }

    std::string path_;
    std::filesystem::file_time_type time_;
    bool isWritten_ = false; ///< when it was last looked at
    std::optional<VoSoundReader> file_;
};

} // namespace

VoRoundReader::VoRoundReader(const std::string& path)
    : thread_([this, file = RoundFile(path)]() mutable {
          VoSound part, last;
          do {
              file.Read(part);
              if (part.GetLength() > 0)
                  last = part;
              else
                  part = last;
          } while (part.GetLength() > 0 && queue_.Put(part));
          queue_.End();
      }) {}
