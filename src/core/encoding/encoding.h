#pragma once

#include "core/stream/stream.h"
#include "core/text/string.h"

#include <string>
#include <string_view>

/// The ways to keep text as bytes: ASCII, UTF-8, UTF-16 with its low byte first, and 28 code pages.
class VoEncoding {
public:
    /// One of them. Codecs are constant and serve every thread.
    class Codec {
    public:
        virtual VoString GetName() const = 0;
        /// Decodes text for reading by lines: every line ends in a line feed, also one that ended in a NUL,
        /// and carriage returns vanish. Moves `bytes` past what it used, which is all but a character whose
        /// end is missing. `text` needs room for one unit a byte; answers how many were written.
        virtual std::size_t Decode(std::string_view& bytes, char16_t* text) const = 0;
        /// All of a text as it stands, up to its first NUL.
        virtual VoString DecodeBlock(std::string_view bytes) const = 0;
        /// Appends the text's bytes; characters that the encoding doesn't have vanish.
        virtual void Encode(std::u16string_view text, std::string& bytes) const = 0;
        virtual void ReadHeader(VoStream&) const {}
        virtual void WriteHeader(VoStream&) const {}

    protected:
        ~Codec() = default;
    };

    /// Names match as all names do. The empty one stands for ASCII; an unknown one raises
    /// "No codec found for encoding {0}.".
    static const Codec& FindCodec(const VoString& name);
};
