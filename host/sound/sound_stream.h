#pragma once

#include "core/stream/stream.h"
#include "platform/file.h"

#include <limits>

/// A stream that reads a sound file or a pipe from its current position on. If reading fails, `Read` throws
/// an exception, so that a failure isn't mistaken for the end of the sound.
class VoSoundStream final : public VoStream {
public:
    /// `displayName` is the name of the file in error messages.
    VoSoundStream(VoSystemFile file, const VoString& displayName);

    std::size_t Read(std::span<std::byte> buffer) override;
    /// Sets the position at which the sound in a pipe ends according to its header. `Read` stops there if
    /// another chunk or file follows. But if more samples follow, `Read` continues to the end of the pipe:
    /// the header has only 32 bits for the size, so it gives a wrong end for sounds of more than 4 GB.
    void SetSoundEnd(std::int64_t position) { soundEnd_ = position; }
    /// Changes the position. Throws an exception if the file is a pipe, unless the position stays the same.
    void Seek(std::int64_t offset, VoSeekOrigin origin = VoSeekOrigin::kStart) override;
    std::int64_t GetPosition() override { return position_; }
    /// Returns the size in bytes. For a pipe, returns the highest possible number.
    std::int64_t GetSize() override { return size_; }
    bool IsPipe() const { return startOffset_ < 0; }

private:
    static constexpr std::int64_t kUnknownEnd = std::numeric_limits<std::int64_t>::max();

    VoSystemFile file_; ///< closed at the end of the sound if it is a pipe
    VoString displayName_;
    std::int64_t startOffset_, size_;
    std::int64_t position_ = 0, soundEnd_ = kUnknownEnd;
};
