#pragma once

#include "host/input_file.h"
#include "platform/file_replacement.h"

#include <cstddef>
#include <span>
#include <string>

/// A file that the user has named for something that takes a while to write. It takes its place only when it is
/// complete; of one that fails, or whose program is ended by Ctrl-C, nothing is left. "-" is the standard output,
/// which is written at once, as pipes and devices are.
class VoOutputFile {
public:
    /// Raises what hinders.
    explicit VoOutputFile(const std::string& path);
    ~VoOutputFile();
    VoOutputFile(const VoOutputFile&) = delete;
    VoOutputFile& operator=(const VoOutputFile&) = delete;

    void Write(std::span<const std::byte> bytes);
    /// Not where what was written is gone, as in a pipe.
    bool CanRewrite() const;
    /// How much was written, also of a write that failed on the way.
    std::int64_t GetSize() { return file_.Seek(0, SEEK_CUR) - start_; }
    /// Writes once more over the first bytes, where it can.
    void Rewrite(std::span<const std::byte> start);
    /// Leaves so many bytes.
    void Cut(std::int64_t size) { file_.SetSize(start_ + size); }
    /// What was made from another file can be made again: it needn't wait for the disk. What fails may be tried again.
    void Close(bool waitsForDisk = false);
    /// Whether there is an old file that holds something.
    bool ReplacesSomething() const { return replacement_.ReplacesSomething(); }
    /// Keeps what the disk has taken, though it isn't all: an old file stays as it was, and the new one gets a free name
    /// beside it. Answers its path. What fails may be tried again when the disk has more room; the last try looks elsewhere.
    std::string Keep(bool isLastTry);
    /// The same for a program that is ended, while another thread may still write, perhaps to a disk that stands still.
    std::string KeepAtOnce();
    /// Whether the disk has failed to take what was written: nobody knows what one would read there.
    bool IsDoubtful() const { return isDoubtful_; }

private:
    bool Arrives();

    std::string path_;
    VoFileReplacement replacement_;
    VoSystemFile file_;
    std::int64_t start_ = 0;
    bool isDoubtful_ = false;
};

/// Answers a signal that ends the program: nothing half-written is left behind.
extern "C" void VoEndBySignal(int signal);

/// Raises, in words for the user, why a file can't be written; returns when nothing speaks against it. Nothing is left
/// there. An old file is only replaced by one of its kind, and no name may end as those of other formats do, which would
/// mislead everybody who opens it.
void VoCheckOutput(const std::string& path, VoFileKind kind);
/// Raises when both names lead to one file, existing or not.
void VoCheckTwoOutputs(const std::string& first, const std::string& second);
