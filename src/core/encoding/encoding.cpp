#include "core/encoding/encoding.h"

#include "core/encoding/code_pages.h"
#include "core/error/exception.h"
#include "core/text/formatter.h"
#include "core/text/utf8.h"

#include <algorithm>
#include <array>
#include <iterator>

namespace {

/// Implements `Codec::Decode` for encodings that are based on ASCII. The function `decode` decodes one
/// character that begins with a byte above 127, or returns false if `bytes` ends in the middle of it.
template <class DecodeCharacter>
std::size_t DecodeLines(std::string_view& bytes, char16_t* text, DecodeCharacter&& decode) {
    char16_t* end = text;
    for (VoCopyASCIIPrefix(bytes, end); !bytes.empty(); VoCopyASCIIPrefix(bytes, end)) {
        if (bytes[0] == '\r') {
            bytes.remove_prefix(1);
        } else if (bytes[0] == '\0') {
            *end++ = u'\n';
            bytes.remove_prefix(1);
        } else if (!decode(bytes, end)) {
            break;
        }
    }
    return static_cast<std::size_t>(end - text);
}

class ASCIICodec final : public VoEncoding::Codec {
public:
    VoString GetName() const override { return "ascii"; }
    std::size_t Decode(std::string_view& bytes, char16_t* text) const override {
        return DecodeLines(bytes, text, [](std::string_view& rest, char16_t*& end) {
            *end++ = static_cast<char16_t>(static_cast<signed char>(rest[0]));
            rest.remove_prefix(1);
            return true;
        });
    }
    VoString DecodeText(std::string_view bytes) const override {
        return VoString::FromNarrow(bytes.substr(0, bytes.find('\0')));
    }
    void Encode(std::u16string_view text, std::string& bytes) const override {
        std::transform(text.begin(), text.end(), std::back_inserter(bytes),
                       [](char16_t unit) { return static_cast<char>(VoFoldCharacter(unit)); });
    }
};

class UTF8Codec final : public VoEncoding::Codec {
public:
    VoString GetName() const override { return "utf8"; }
    std::size_t Decode(std::string_view& bytes, char16_t* text) const override {
        return DecodeLines(bytes, text, [](std::string_view& rest, char16_t*& end) {
            const char* const character = rest.data();
            if (!VoDecodeUTF8Character(rest, end))
                return false;
            // The decoder also removes the byte that makes a character invalid. If this byte is a line end,
            // put it back, so that the next line stays separate.
            if (const char last = rest.data()[-1];
                rest.data() > character + 1 && (last == '\n' || last == '\0')) {
                --end;
                rest = {rest.data() - 1, rest.size() + 1};
            }
            return true;
        });
    }
    VoString DecodeText(std::string_view bytes) const override { return VoString::FromUTF8(bytes); }
    void Encode(std::u16string_view text, std::string& bytes) const override { VoAppendUTF8(text, bytes); }
};

class UTF16Codec final : public VoEncoding::Codec {
public:
    VoString GetName() const override { return "utf16"; }
    std::size_t Decode(std::string_view& bytes, char16_t* text) const override {
        char16_t* end = text;
        for (; bytes.size() >= 2; bytes.remove_prefix(2)) {
            const char16_t unit = ReadUnit(bytes);
            if (unit != u'\r')
                *end++ = unit == u'\0' ? u'\n' : unit;
        }
        return static_cast<std::size_t>(end - text);
    }
    VoString DecodeText(std::string_view bytes) const override {
        std::u16string text;
        for (; bytes.size() >= 2 && ReadUnit(bytes) != u'\0'; bytes.remove_prefix(2))
            text += ReadUnit(bytes);
        return VoString::FromWide(text);
    }
    void Encode(std::u16string_view text, std::string& bytes) const override {
        for (const char16_t unit : text) {
            bytes += static_cast<char>(unit);
            bytes += static_cast<char>(unit >> 8);
        }
    }
    void ReadHeader(VoStream& stream) const override {
        if (stream.ReadNumber<std::uint16_t>() != kByteOrderMark)
            VoThrow("Invalid UTF8 header.");
    }
    void WriteHeader(VoStream& stream) const override { stream.WriteNumber(kByteOrderMark); }

private:
    static char16_t ReadUnit(std::string_view bytes) {
        return static_cast<char16_t>(static_cast<std::uint8_t>(bytes[0]) | static_cast<std::uint8_t>(bytes[1])
                                                                               << 8);
    }

    static constexpr std::uint16_t kByteOrderMark = 0xFEFF;
};

class TableCodec final : public VoEncoding::Codec {
public:
    constexpr explicit TableCodec(const VoCodePage& page) : page_(page) {}

    VoString GetName() const override { return VoString::FromLiteral(page_.names[0]); }
    std::size_t Decode(std::string_view& bytes, char16_t* text) const override {
        return DecodeLines(bytes, text, [this](std::string_view& rest, char16_t*& end) {
            *end++ = page_.characters[static_cast<std::uint8_t>(rest[0]) - 0x80];
            rest.remove_prefix(1);
            return true;
        });
    }
    VoString DecodeText(std::string_view bytes) const override {
        std::u16string text;
        for (const char byte : bytes.substr(0, bytes.find('\0'))) {
            const auto code = static_cast<std::uint8_t>(byte);
            text += code < 0x80 ? char16_t{code} : page_.characters[code - 0x80];
        }
        return VoString::FromWide(text);
    }
    void Encode(std::u16string_view text, std::string& bytes) const override {
        for (const char16_t unit : text) {
            if (unit < 0x80) {
                bytes += static_cast<char>(unit);
            } else if (const auto* character =
                           std::find(std::begin(page_.characters), std::end(page_.characters), unit);
                       character != std::end(page_.characters) && unit != kVoUndefinedCharacter) {
                bytes += static_cast<char>(0x80 + (character - page_.characters));
            }
        }
    }

private:
    const VoCodePage& page_;
};

constexpr ASCIICodec kASCII;
constexpr UTF8Codec kUTF8;
constexpr UTF16Codec kUTF16;
constexpr auto kTables = []<std::size_t... Index>(std::index_sequence<Index...>) {
    return std::array{TableCodec(kVoCodePages[Index])...};
}
(std::make_index_sequence<kVoCodePageCount>());

} // namespace

const VoEncoding::Codec& VoEncoding::FindCodec(const VoString& name) {
    if (name.IsEmpty())
        return kASCII;
    if (VoNamesMatch(name, "utf8") || VoNamesMatch(name, "utf-8"))
        return kUTF8;
    if (VoNamesMatch(name, "utf16") || VoNamesMatch(name, "utf-16"))
        return kUTF16;
    for (std::size_t page = 0; page < kTables.size(); ++page)
        for (const char* alias : kVoCodePages[page].names)
            if (alias && VoNamesMatch(name, VoString::FromLiteral(alias)))
                return kTables[page];
    VoThrow(VoFormat("No codec found for encoding {0}.", name));
}
