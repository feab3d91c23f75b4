#include "core/encoding/text_reader.h"

#include <algorithm>

VoEncodedTextReader::VoEncodedTextReader(VoStream& stream, const VoString& encoding)
    : stream_(stream), codec_(&VoEncoding::FindCodec(encoding)) {
    codec_->ReadHeader(stream);
    if (codec_ != &VoEncoding::FindCodec("utf-8"))
        return;
    constexpr std::string_view kUTF16Mark = "\xFF\xFE";
    while (unread_.size() < kUTF16Mark.size() && RefillBuffer()) {
    }
    if (unread_.starts_with(kUTF16Mark)) {
        codec_ = &VoEncoding::FindCodec("utf-16");
        unread_.remove_prefix(kUTF16Mark.size());
    }
}

bool VoEncodedTextReader::RefillBuffer() {
    const std::size_t rest = unread_.size();
    std::copy(unread_.begin(), unread_.end(), buffer_.get());
    const std::span free(buffer_.get() + rest, kBufferSize - rest);
    const std::size_t count = stream_.Read(std::as_writable_bytes(free));
    unread_ = {buffer_.get(), rest + count};
    block_ = unread_.data();
    return count > 0;
}

std::u16string_view VoEncodedTextReader::ReadBlock() {
    restOfBlock_ = {};
    for (;;) {
        std::string_view bytes = unread_.substr(0, kBlockSize);
        block_ = bytes.data();
        const std::size_t units = codec_->Decode(bytes, text_);
        const auto used = static_cast<std::size_t>(bytes.data() - block_);
        unread_.remove_prefix(used);
        if (units > 0)
            return {text_, units};
        // If no byte was decoded, the buffer is empty or ends in the middle of a character. So read more.
        if (used == 0 && !RefillBuffer())
            return {};
    }
}

void VoEncodedTextReader::SetEncoding(const VoString& encoding, std::size_t keptUnits) {
    const VoEncoding::Codec& codec = VoEncoding::FindCodec(encoding);
    // Find the number of bytes that contain the first `keptUnits` code units: decode more and more bytes
    // until there are enough code units. Each step adds `missing - 1` bytes, but at least one. More bytes
    // could be too many, because the first one may complete a character with two code units.
    std::string_view bytes(block_, 0);
    for (std::size_t units = 0; units < keptUnits;) {
        const std::size_t missing = keptUnits - units;
        bytes = {block_, bytes.size() + std::max<std::size_t>(missing - 1, 1)};
        std::string_view rest = bytes;
        units = codec_->Decode(rest, text_);
    }
    const char* const end = unread_.data() + unread_.size();
    unread_ = {block_ + bytes.size(), end};
    // A document may declare a wrong encoding. The declaration itself could be read with the current
    // encoding, so the current size of the code units (8 or 16 bits) is right. Therefore ignore a change
    // between UTF-16 and an 8-bit encoding.
    const VoEncoding::Codec* const utf16 = &VoEncoding::FindCodec("utf-16");
    if ((codec_ == utf16) == (&codec == utf16))
        codec_ = &codec;
}

bool VoEncodedTextReader::ReadLine(std::u16string& line) {
    line.clear();
    for (;;) {
        if (restOfBlock_.empty() && (restOfBlock_ = ReadBlock()).empty())
            return !line.empty();
        const std::size_t end = restOfBlock_.find(u'\n');
        line += restOfBlock_.substr(0, end);
        if (end != restOfBlock_.npos) {
            restOfBlock_.remove_prefix(end + 1);
            return true;
        }
        restOfBlock_ = {};
    }
}
