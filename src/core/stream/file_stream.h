#pragma once

#include "core/stream/stream.h"
#include "platform/file_replacement.h"

enum class VoOpenMode {
    kRead,
    kReadRegular, ///< as `kRead`, but no pipe or device: for names that come from strangers
    kUpdate,      ///< an existing file, for reading and writing in place
    kCreate,      ///< a new file, whether or not there is one already
};

/// A file. Nothing is held back: a write that can't reach the disk raises at once.
///
/// A created file takes its place only by `Close`: until then, and for good when the stream goes before, the
/// old file stays as it was.
class VoFileStream final : public VoStream {
public:
    VoFileStream() = default;
    VoFileStream(const VoString& path, VoOpenMode mode) { Open(path, mode); }

    /// The empty path opens the last one again.
    void Open(const VoString& path, VoOpenMode mode);
    /// Raises when the file isn't complete, also when an earlier write already raised. A created one that is easily made
    /// again needn't wait for the disk.
    void Close(bool waitsForDisk = true);

    void Write(std::span<const std::byte> bytes) override;
    std::size_t Read(std::span<std::byte> buffer) override;
    void Seek(std::int64_t offset, VoSeekOrigin origin = VoSeekOrigin::kStart) override;
    std::int64_t GetPosition() override;
    void Flush() override { CheckOpen(); }
    /// Judged by the size that the file had when it was opened.
    bool IsEndOfStream() override { return GetPosition() >= sizeAtOpening_; }
    void Truncate() override;
    std::int64_t GetSize() override;
    bool IsOpen() override { return file_.IsOpen(); }

private:
    void CheckOpen() const;
    [[noreturn]] void ThrowWriteError();

    VoString path_;
    VoSystemFile file_;
    VoFileReplacement replacement_;
    std::int64_t sizeAtOpening_ = 0;
    bool isIncomplete_ = false; ///< a write failed
};
