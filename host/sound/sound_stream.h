#pragma once

#include "core/stream/stream.h"
#include "platform/file.h"

#include <limits>

/// The bytes of a sound file or a pipe from where it stands. A disk or a sender that fails is no end: it raises.
class VoSoundStream final : public VoStream {
public:
    /// `name` is what the user calls it.
    VoSoundStream(VoSystemFile file, const VoString& name);

    std::size_t Read(std::span<std::byte> buffer) override;
    /// The sound of a pipe ends there by its header, whose lengths have four bytes. Those of longer sounds run over: then no
    /// chunk follows there, but more of the sound, up to the end of the pipe.
    void EndSoundAt(std::int64_t position) { soundEnd_ = position; }
    /// Of a pipe only to where it stands.
    void Seek(std::int64_t offset, VoSeekOrigin origin = VoSeekOrigin::kStart) override;
    std::int64_t GetPosition() override { return position_; }
    /// More than there can ever be where only the end will tell.
    std::int64_t GetSize() override { return size_; }
    bool IsPipe() const { return start_ < 0; }

private:
    static constexpr std::int64_t kNowhere = std::numeric_limits<std::int64_t>::max();

    VoSystemFile file_; ///< a pipe is closed behind its sound
    VoString name_;
    std::int64_t start_, size_;
    std::int64_t position_ = 0, soundEnd_ = kNowhere;
};
