#include "core/encoding/text_reader.h"

#include <algorithm>

VoEncodedTextReader::VoEncodedTextReader(VoStream& stream, const VoString& encoding)
    : stream_(stream), codec_(&VoEncoding::FindCodec(encoding)) {
    codec_->ReadHeader(stream);
    if (codec_ != &VoEncoding::FindCodec("utf-8"))
        return;
    constexpr std::string_view kUTF16Mark = "\xFF\xFE";
    while (unread_.size() < kUTF16Mark.size() && Refill()) {
    }
    if (unread_.starts_with(kUTF16Mark)) {
        codec_ = &VoEncoding::FindCodec("utf-16");
        unread_.remove_prefix(kUTF16Mark.size());
    }
}

bool VoEncodedTextReader::Refill() {
    const std::size_t rest = unread_.size();
    std::copy(unread_.begin(), unread_.end(), buffer_.get());
    const std::span free(buffer_.get() + rest, kBufferSize - rest);
    const std::size_t count = stream_.Read(std::as_writable_bytes(free));
    unread_ = {buffer_.get(), rest + count};
    piece_ = unread_.data();
    return count > 0;
}

std::u16string_view VoEncodedTextReader::ReadPiece() {
    line_ = {};
    for (;;) {
        std::string_view bytes = unread_.substr(0, kPieceSize);
        piece_ = bytes.data();
        const std::size_t units = codec_->Decode(bytes, text_);
        const auto used = static_cast<std::size_t>(bytes.data() - piece_);
        unread_.remove_prefix(used);
        if (units > 0)
            return {text_, units};
        // Without any progress there is no more text, but for the beginning of a character.
        if (used == 0 && !Refill())
            return {};
    }
}

void VoEncodedTextReader::SetEncoding(const VoString& encoding, std::size_t used) {
    const VoEncoding::Codec& codec = VoEncoding::FindCodec(encoding);
    // One byte may complete a character of two units; every further unit takes a byte at least. So this never
    // goes too far.
    std::string_view bytes(piece_, 0);
    for (std::size_t units = 0; units < used;) {
        const std::size_t missing = used - units;
        bytes = {piece_, bytes.size() + std::max<std::size_t>(missing - 1, 1)};
        std::string_view rest = bytes;
        units = codec_->Decode(rest, text_);
    }
    const char* const end = unread_.data() + unread_.size();
    unread_ = {piece_ + bytes.size(), end};
    // Whoever has read so far knows whether it is UTF-16, whatever the text says.
    const VoEncoding::Codec* const wide = &VoEncoding::FindCodec("utf-16");
    if ((codec_ == wide) == (&codec == wide))
        codec_ = &codec;
}

bool VoEncodedTextReader::ReadLine(std::u16string& line) {
    line.clear();
    for (;;) {
        if (line_.empty() && (line_ = ReadPiece()).empty())
            return !line.empty();
        const std::size_t end = line_.find(u'\n');
        line += line_.substr(0, end);
        if (end != line_.npos) {
            line_.remove_prefix(end + 1);
            return true;
        }
        line_ = {};
    }
}
