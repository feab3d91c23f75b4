#pragma once

#include "core/stream/stream.h"
#include "core/text/string.h"

#include <string>
#include <string_view>

/// The supported text encodings: ASCII, UTF-8, little-endian UTF-16 and 28 code pages.
class VoEncoding {
public:
    /// Converts text between UTF-16 and one encoding. Codecs are constant, so any thread may use them.
    class Codec {
    public:
        virtual VoString GetName() const = 0;
        /// Decodes a part of a text. Replaces each NUL by a line feed and removes carriage returns, so that
        /// every line ends in a line feed.
        ///
        /// Removes the decoded bytes from `bytes`. Only an incomplete character at the end remains. `text`
        /// needs space for as many UTF-16 code units as there are bytes. Returns the number of written code
        /// units.
        virtual std::size_t Decode(std::string_view& bytes, char16_t* text) const = 0;
        /// Decodes a complete text up to its first NUL. Line ends stay unchanged.
        virtual VoString DecodeText(std::string_view bytes) const = 0;
        /// Encodes a text and appends it to `bytes`. Code pages omit characters that they don't contain.
        /// ASCII omits nothing: it removes accents, and writes only the low byte of each UTF-16 code unit.
        virtual void Encode(std::u16string_view text, std::string& bytes) const = 0;
        virtual void ReadHeader(VoStream&) const {}
        virtual void WriteHeader(VoStream&) const {}

    protected:
        ~Codec() = default;
    };

    /// Returns the codec for a name or an alias, without regard to case and accents. An empty name means
    /// ASCII. Throws "No codec found for encoding {0}." for an unknown name.
    static const Codec& FindCodec(const VoString& name);
};
