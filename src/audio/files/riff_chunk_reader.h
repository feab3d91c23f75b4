#pragma once

#include "core/stream/stream.h"

#include <optional>
#include <string_view>

/// A reader that visits the chunks of a RIFF file, from the first to the last. At the start, the stream must
/// be directly after the 12 bytes of the file header.
class VoRIFFChunkReader {
public:
    explicit VoRIFFChunkReader(VoStream& stream)
        : stream_(stream), nextChunkPosition_(stream.GetPosition()) {}

    /// Moves the stream to the content of the next chunk. Returns false at the end of the file.
    ///
    /// Also returns false after 100,000 chunks. No sound file has so many, but a damaged file could contain
    /// billions of empty chunks.
    bool MoveToNextChunk();
    bool IsAtChunk(std::string_view identifier) const {
        return std::string_view(identifier_, sizeof identifier_) == identifier;
    }
    /// Returns the length that the chunk declares, in bytes. Returns nothing if the file ends before this
    /// number is complete.
    std::optional<std::uint32_t> GetChunkLength() const { return length_; }

private:
    VoStream& stream_;
    std::int64_t nextChunkPosition_;
    int chunkCount_ = 0;
    char identifier_[4] = {};
    std::optional<std::uint32_t> length_;
};
