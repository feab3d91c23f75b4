#pragma once

#include "core/stream/stream.h"

#include <vector>

/// Reads the sound out of an MPEG program stream, in which films and discs keep it packet by packet beside
/// the picture: the bytes of the first audio track as they were before they were packed.
class VoProgramStreamAudio final : public VoStream {
public:
    /// The program stream begins at the position of `stream`.
    explicit VoProgramStreamAudio(VoStream& stream) : stream_(stream) {}

    std::size_t Read(std::span<std::byte> buffer) override;
    bool IsEndOfStream() override { return rest_.empty() && !NextPacket(); }

private:
    /// Goes to the next packet that has sound; false when there is none.
    bool NextPacket();

    VoStream& stream_;
    std::vector<std::byte> packet_;
    std::span<const std::byte> rest_; ///< sound of the packet that wasn't read yet
};
