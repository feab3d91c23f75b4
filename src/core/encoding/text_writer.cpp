#include "core/encoding/text_writer.h"

VoEncodedTextWriter::VoEncodedTextWriter(VoStream& stream, const VoString& encoding)
    : stream_(stream), codec_(VoEncoding::FindCodec(encoding)) {
    codec_.WriteHeader(stream);
}

void VoEncodedTextWriter::WriteText(std::u16string_view text) {
    constexpr std::size_t kBufferSize = 16384;
    codec_.Encode(text, unwrittenBytes_);
    if (unwrittenBytes_.size() >= kBufferSize)
        Flush();
}

void VoEncodedTextWriter::WriteLine(const VoString& text) {
    WriteText(text);
    WriteText(u"\n");
}

void VoEncodedTextWriter::Flush() {
    stream_.Write(std::as_bytes(std::span(unwrittenBytes_)));
    unwrittenBytes_.clear();
}
