#include "audio/files/riff_chunk_reader.h"

bool VoRIFFChunkReader::MoveToNextChunk() {
    constexpr int kMaxChunks = 100'000;
    if (++chunkCount_ > kMaxChunks)
        return false;
    stream_.Seek(nextChunkPosition_);
    if (stream_.ReadUntilFull(std::as_writable_bytes(std::span(identifier_))) < sizeof identifier_)
        return false;
    std::uint32_t length = 0;
    length_.reset();
    if (stream_.ReadUntilFull(std::as_writable_bytes(std::span(&length, 1))) == sizeof length)
        length_ = length;
    // A chunk with an odd length is followed by a padding byte.
    nextChunkPosition_ = stream_.GetPosition() + length + (length & 1);
    return true;
}
