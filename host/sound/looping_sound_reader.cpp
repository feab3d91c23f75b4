#include "host/sound/looping_sound_reader.h"

#include <filesystem>

namespace {

/// A sound file that is read in an endless loop. When another program begins to replace the file, it is
/// opened again, because the new version may have another format and would otherwise be read as noise.
class LoopingSoundFile {
public:
    explicit LoopingSoundFile(const std::string& path)
        : path_(path), lastWriteTime_(GetLastWriteTime()), reader_(path) {}

    /// Reads the next half second, or less at the end of the file. If reading fails, `buffer` is empty.
    void Read(VoSound& buffer) {
        try {
            if (reader_)
                reader_->Read(buffer, GetBufferLength());
            if (DetectNewVersion() || !reader_ || buffer.GetLength() == 0) {
                reader_.emplace(path_);
                reader_->Read(buffer, GetBufferLength());
            }
        } catch (...) { // an exception that leaves the thread would terminate the program
            reader_.reset();
            buffer.Resize(0);
        }
    }

private:
    /// Returns whether another program has begun to write the file since the last call. Returns false while
    /// the other program continues to write, so that the unfinished file isn't opened again and again.
    bool DetectNewVersion() {
        const auto previousWriteTime = std::exchange(lastWriteTime_, GetLastWriteTime());
        const bool wasBeingWritten = std::exchange(isBeingWritten_, lastWriteTime_ != previousWriteTime);
        return isBeingWritten_ && !wasBeingWritten;
    }
    std::filesystem::file_time_type GetLastWriteTime() const {
        std::error_code error;
        return std::filesystem::last_write_time(path_, error);
    }
    int GetBufferLength() const { return std::max(reader_->GetSampleRate() / 2, 1); }

    std::string path_;
    std::filesystem::file_time_type lastWriteTime_;
    bool isBeingWritten_ = false; ///< whether the file had changed at the last check
    std::optional<VoSoundReader> reader_;
};

} // namespace

VoLoopingSoundReader::VoLoopingSoundReader(const std::string& path)
    : thread_([this, file = LoopingSoundFile(path)]() mutable {
          VoSound buffer, lastBuffer;
          do {
              file.Read(buffer);
              if (buffer.GetLength() > 0)
                  lastBuffer = buffer;
              else
                  buffer = lastBuffer;
          } while (buffer.GetLength() > 0 && queue_.Push(buffer));
          queue_.Close();
      }) {}
