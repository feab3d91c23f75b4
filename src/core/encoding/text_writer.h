#pragma once

#include "core/encoding/encoding.h"

/// Writes encoded text to a stream. Call `Flush` at the end, because the destructor doesn't write the
/// remaining text.
class VoEncodedTextWriter {
public:
    VoEncodedTextWriter(VoStream& stream, const VoString& encoding);

    void WriteText(const VoString& text) { WriteText(text.ToView(wideText_)); }
    void WriteText(std::u16string_view text);
    void WriteLine(const VoString& text);
    void Flush();

private:
    VoStream& stream_;
    const VoEncoding::Codec& codec_;
    std::string unwrittenBytes_;
    std::u16string wideText_;
};
