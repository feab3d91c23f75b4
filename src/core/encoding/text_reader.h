#pragma once

#include "core/encoding/encoding.h"

#include <memory>

/// Reads encoded text from a stream, in blocks or line by line. If the stream throws, the exception reaches
/// the caller, so that a read error isn't mistaken for the end of the text.
class VoEncodedTextReader {
public:
    /// Uses UTF-16 instead of UTF-8 if the stream begins with the byte-order mark of UTF-16.
    VoEncodedTextReader(VoStream& stream, const VoString& encoding);

    /// Returns the next block of the text. It is valid until the next call, and empty only at the end of the
    /// text. Lines end in a line feed, and carriage returns are removed.
    std::u16string_view ReadBlock();
    /// Changes the encoding, for example because the document declares another one. The next call of
    /// `ReadBlock` continues after the first `keptUnits` UTF-16 code units of the most recent block, and
    /// decodes the rest of this block again.
    void SetEncoding(const VoString& encoding, std::size_t keptUnits);

    /// Reads a line without its line feed. Returns false at the end of the text.
    bool ReadLine(std::u16string& line);

private:
    static constexpr std::size_t kBufferSize = 32768;
    /// The maximum number of bytes in a block. After a change of the encoding, at most this number of bytes
    /// is decoded again.
    static constexpr std::size_t kBlockSize = 4096;

    /// Moves the unread bytes to the start of the buffer and reads more bytes. Returns false at the end of
    /// the stream.
    bool RefillBuffer();

    VoStream& stream_;
    const VoEncoding::Codec* codec_;
    std::unique_ptr<char[]> buffer_ = std::make_unique<char[]>(kBufferSize);
    std::string_view unread_;         ///< the bytes in `buffer_` after the most recent block
    const char* block_ = nullptr;     ///< the first byte of the most recent block in `buffer_`
    std::u16string_view restOfBlock_; ///< the part of the most recent block that `ReadLine` hasn't returned
    char16_t text_[kBlockSize];
};
