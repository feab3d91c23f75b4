#include "audio/files/riff.h"

bool VoRIFFChunks::Next() {
    constexpr int kMostChunks = 100'000;
    if (++count_ > kMostChunks)
        return false;
    stream_.Seek(next_);
    if (stream_.ReadUpTo(std::as_writable_bytes(std::span(identifier_))) < sizeof identifier_)
        return false;
    std::uint32_t length = 0;
    length_.reset();
    if (stream_.ReadUpTo(std::as_writable_bytes(std::span(&length, 1))) == sizeof length)
        length_ = length;
    // A chunk of an odd length is padded to an even one.
    next_ = stream_.GetPosition() + length + (length & 1);
    return true;
}
