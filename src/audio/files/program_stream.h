#pragma once

#include "core/stream/stream.h"

#include <vector>

/// A stream that extracts the first audio track from an MPEG program stream. Videos use this format: their
/// audio and video tracks are divided into packets, which alternate.
class VoProgramStreamAudio final : public VoStream {
public:
    /// Creates a stream that reads `stream` from its current position.
    explicit VoProgramStreamAudio(VoStream& stream) : stream_(stream) {}

    std::size_t Read(std::span<std::byte> buffer) override;
    bool IsEndOfStream() override { return unreadPayload_.empty() && !ReadNextPacket(); }

private:
    /// Reads the next packet that contains sound. Returns false if no such packet follows.
    bool ReadNextPacket();

    VoStream& stream_;
    std::vector<std::byte> packet_;
    std::span<const std::byte> unreadPayload_; ///< the part of `packet_` that hasn't been read yet
};
