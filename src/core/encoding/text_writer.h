#pragma once

#include "core/encoding/encoding.h"

/// Writes encoded text to a stream. What `Flush` doesn't write at the end is lost.
class VoEncodedTextWriter {
public:
    VoEncodedTextWriter(VoStream& stream, const VoString& encoding);

    void WriteText(const VoString& text) { WriteText(text.ToView(space_)); }
    void WriteText(std::u16string_view text);
    void WriteLine(const VoString& text);
    void Flush();

private:
    VoStream& stream_;
    const VoEncoding::Codec& codec_;
    std::string bytes_; ///< not yet written
    std::u16string space_;
};
