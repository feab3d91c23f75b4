#pragma once

#include "core/encoding/encoding.h"

#include <memory>

/// Reads encoded text from a stream, in pieces or by lines. Failures of the stream reach the caller: only the
/// end of the data is the end of the text.
class VoEncodedTextReader {
public:
    /// What is called UTF-8 but begins with the mark of UTF-16 is read as that.
    VoEncodedTextReader(VoStream& stream, const VoString& encoding);

    /// The next piece of the text, valid until the next call; empty at the end only. Lines end in a line feed
    /// and carriage returns vanish.
    std::u16string_view ReadPiece();
    /// Everything behind the first `used` units of the latest piece is in that encoding; it comes again with
    /// the next piece.
    void SetEncoding(const VoString& encoding, std::size_t used);

    /// Reads a line without its end. Answers false at the end of the text.
    bool ReadLine(std::u16string& line);

private:
    static constexpr std::size_t kBufferSize = 32768;
    /// Bytes; a change of the encoding decodes no more than these again.
    static constexpr std::size_t kPieceSize = 4096;

    /// Answers false when no more data comes.
    bool Refill();

    VoStream& stream_;
    const VoEncoding::Codec* codec_;
    std::unique_ptr<char[]> buffer_ = std::make_unique<char[]>(kBufferSize);
    std::string_view unread_;     ///< bytes of the buffer behind the latest piece
    const char* piece_ = nullptr; ///< where the latest piece begins in the buffer
    std::u16string_view line_;    ///< what ReadLine left of the latest piece
    char16_t text_[kPieceSize];
};
