#pragma once

#include "core/stream/stream.h"
#include "platform/file_replacement.h"

enum class VoOpenMode {
    kRead,
    kReadRegularFile, ///< like `kRead`, but fails for pipes and devices; use it for untrusted paths
    kUpdate,          ///< reads and writes an existing file in place
    kCreate,          ///< creates a file or replaces an existing one
};

/// A file on disk. It has no write buffer, so a failed write throws at once.
///
/// A file that is opened with `kCreate` replaces the old file only in `Close`. If the stream is destroyed
/// without `Close`, the old file stays unchanged.
class VoFileStream final : public VoStream {
public:
    VoFileStream() = default;
    VoFileStream(const VoString& path, VoOpenMode mode) { Open(path, mode); }

    /// Opens a file. If `path` is empty, opens the previous file again.
    void Open(const VoString& path, VoOpenMode mode);
    /// Closes the file. Throws if a write has failed, even if that write has already thrown. If
    /// `waitsForDisk` is false, closing is faster, but a power failure shortly afterwards can destroy the
    /// old and the new version of the file.
    void Close(bool waitsForDisk = true);

    void Write(std::span<const std::byte> bytes) override;
    std::size_t Read(std::span<std::byte> buffer) override;
    void Seek(std::int64_t offset, VoSeekOrigin origin = VoSeekOrigin::kStart) override;
    std::int64_t GetPosition() override;
    void Flush() override { ThrowIfClosed(); }
    /// Compares the position with the size that the file had when it was opened.
    bool IsEndOfStream() override { return GetPosition() >= sizeAtOpening_; }
    void Truncate() override;
    std::int64_t GetSize() override;
    bool IsOpen() override { return file_.IsOpen(); }

private:
    void ThrowIfClosed() const;
    [[noreturn]] void ThrowWriteError();

    VoString path_;
    VoSystemFile file_;
    VoFileReplacement replacement_;
    std::int64_t sizeAtOpening_ = 0;
    bool isIncomplete_ = false; ///< true after a failed write
};
