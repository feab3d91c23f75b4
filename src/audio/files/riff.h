#pragma once

#include "core/stream/stream.h"

#include <optional>
#include <string_view>

/// Walks the chunks of a RIFF file, always forward. It starts behind the 12 bytes of the file's own header.
class VoRIFFChunks {
public:
    explicit VoRIFFChunks(VoStream& stream) : stream_(stream), next_(stream.GetPosition()) {}

    /// Goes to the next chunk; the stream then stands at its first byte. False at the end of the file, and behind more
    /// chunks than any sound has: a sparse file of a few bytes could have billions.
    bool Next();
    bool Is(std::string_view identifier) const {
        return std::string_view(identifier_, sizeof identifier_) == identifier;
    }
    /// The number of bytes that the chunk claims to have; nothing when the file ends before it.
    std::optional<std::uint32_t> GetLength() const { return length_; }

private:
    VoStream& stream_;
    std::int64_t next_;
    int count_ = 0;
    char identifier_[4] = {};
    std::optional<std::uint32_t> length_;
};
