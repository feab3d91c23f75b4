#include "host/sound/round_reader.h"

#include <filesystem>

namespace {

/// A sound file that begins anew at its end, and whenever somebody writes it anew: to go on in a file that has another
/// format by now would be noise.
class RoundFile {
public:
    explicit RoundFile(const std::string& path) : path_(path) { Open(); }

    /// Half a second, or less at its end. Empty while there is nothing to read.
    void Read(VoSound& part) {
        try {
            if (file_)
                file_->Read(part, GetPartLength());
            if (!file_ || part.GetLength() == 0 || GetTime() != time_) {
                Open();
                file_->Read(part, GetPartLength());
            }
        } catch (...) { // nobody would catch it in this thread
            file_.reset();
            part.Resize(0);
        }
    }

private:
    void Open() {
        time_ = GetTime();
        file_.emplace(path_);
    }
    std::filesystem::file_time_type GetTime() const {
        std::error_code error;
        return std::filesystem::last_write_time(path_, error);
    }
    int GetPartLength() const { return std::max(file_->GetSampleRate() / 2, 1); }

    std::string path_;
    std::filesystem::file_time_type time_;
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
