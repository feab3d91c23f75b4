#include "core/stream/buffered_stream.h"

#include <algorithm>

std::size_t VoBufferedStream::ReadSource(std::span<std::byte> buffer) {
    if (source_.GetPosition() != position_)
        source_.Seek(position_);
    return source_.Read(buffer);
}

std::size_t VoBufferedStream::Read(std::span<std::byte> buffer) {
    const auto isInPiece = [this] {
        return position_ >= pieceStart_ && position_ - pieceStart_ < static_cast<std::int64_t>(pieceSize_);
    };
    std::size_t count = 0;
    if (!isInPiece() && buffer.size() >= piece_.size()) {
        count = ReadSource(buffer);
    } else {
        if (!isInPiece()) {
            pieceSize_ = 0; // a read that fails may have changed the piece
            pieceSize_ = ReadSource(piece_);
            pieceStart_ = position_;
        }
        const auto rest = std::span(piece_).first(pieceSize_).subspan(position_ - pieceStart_);
        count = std::min(buffer.size(), rest.size());
        std::copy_n(rest.begin(), count, buffer.begin());
    }
    position_ += static_cast<std::int64_t>(count);
    return count;
}
