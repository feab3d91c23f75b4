/*
 * Converts between UTF-8 and UTF-16 in buffers that are sized for the worst case and cut to the
 * written length at the end. Decoding alternates between copying a run of ASCII characters and
 * handling the one character that stopped the run. Both steps advance the same input view and
 * output pointer. They don't check the space behind the output pointer, so the caller must provide
 * enough.
 */
#include "core/text/utf8.h"

#include <algorithm>
#include <cstdint>

namespace {

constexpr bool IsPlainASCII(std::uint8_t byte) {
    return byte < 0x80 && byte != '\0' && byte != '\r';
}

char* EncodeCharacter(std::uint32_t code, char* bytes) {
    const auto continuation = [&](int shift) { *bytes++ = static_cast<char>(0x80 | ((code >> shift) & 63)); };
    if (code < 0x80) {
        *bytes++ = static_cast<char>(code);
    } else if (code < 0x800) {
        *bytes++ = static_cast<char>(0xC0 | (code >> 6));
        continuation(0);
    } else if (code < 0x10000) {
        *bytes++ = static_cast<char>(0xE0 | (code >> 12));
        continuation(6);
        continuation(0);
    } else {
        *bytes++ = static_cast<char>(0xF0 | (code >> 18));
        continuation(12);
        continuation(6);
        continuation(0);
    }
    return bytes;
}

} // namespace

void VoCopyASCIIPrefix(std::string_view& bytes, char16_t*& text) {
    // Process blocks of 32 bytes first, because the compiler can vectorize the loops over a block.
    constexpr std::size_t kVectorBlockSize = 32;
    const auto* next = reinterpret_cast<const std::uint8_t*>(bytes.data());
    const auto* const end = next + bytes.size();
    for (; static_cast<std::size_t>(end - next) >= kVectorBlockSize;
         next += kVectorBlockSize, text += kVectorBlockSize) {
        std::uint8_t special = 0;
        for (std::size_t i = 0; i < kVectorBlockSize; ++i)
            special |= static_cast<std::uint8_t>(!IsPlainASCII(next[i]));
        // Nothing of this block is copied yet. The loop below copies the bytes before the special
        // one.
        if (special)
            break;
        std::copy_n(next, kVectorBlockSize, text);
    }
    for (; next != end && IsPlainASCII(*next); ++next)
        *text++ = *next;
    bytes.remove_prefix(bytes.size() - static_cast<std::size_t>(end - next));
}

bool VoDecodeUTF8Character(std::string_view& bytes, char16_t*& text) {
    constexpr std::uint32_t kByteOrderMark = 0xFEFF;
    const auto lead = static_cast<std::uint8_t>(bytes[0]);
    std::size_t length = 1;
    if (lead >= 0xC0 && lead < 0xF8)
        length = lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4;
    // Keeps the payload bits of the lead byte: 5, 4 or 3 bits for a length of 2, 3 or 4. For E2 82
    // AC, `code` is 2, then 0x82, then 0x20AC.
    std::uint32_t code = lead & (0x7Fu >> length);
    for (std::size_t i = 1; i < length; ++i) {
        if (i == bytes.size())
            return false;
        const auto byte = static_cast<std::uint8_t>(bytes[i]);
        if ((byte & 0xC0) != 0x80) {
            *text++ = u'\x01';
            bytes.remove_prefix(i + 1);
            return true;
        }
        code = code << 6 | (byte & 0x3F);
    }
    bytes.remove_prefix(length);
    // With a lead byte above 127, a length of 1 means 0x80 to 0xBF or 0xF8 to 0xFF. Such a byte is
    // removed without output.
    if (length == 1 || code == kByteOrderMark)
        return true;
    // U+1F600 becomes D83D DE00: 0xF600 >> 10 is 0x3D, and the low ten bits are 0x200.
    if (code > 0xFFFF) {
        *text++ = static_cast<char16_t>(0xD800 + ((code - 0x10000) >> 10));
        *text++ = static_cast<char16_t>(0xDC00 + (code & 0x3FF));
    } else {
        *text++ = static_cast<char16_t>(code);
    }
    return true;
}

std::u16string VoDecodeUTF8(std::string_view bytes) {
    bytes = bytes.substr(0, bytes.find('\0'));
    // One unit per byte is enough, because even a character of 4 bytes yields only 2 units.
    std::u16string text(bytes.size(), u'\0');
    char16_t* end = text.data();
    for (VoCopyASCIIPrefix(bytes, end); !bytes.empty(); VoCopyASCIIPrefix(bytes, end)) {
        if (bytes[0] == '\r') {
            *end++ = u'\r';
            bytes.remove_prefix(1);
        } else if (!VoDecodeUTF8Character(bytes, end)) {
            // The incomplete character is still in `bytes`, so the loop would never end without
            // this.
            break;
        }
    }
    text.resize(static_cast<std::size_t>(end - text.data()));
    return text;
}

void VoAppendUTF8(std::u16string_view text, std::string& bytes) {
    // A surrogate pair needs 4 bytes for 2 units, so the maximum comes from single units from
    // U+0800.
    constexpr std::size_t kMaxBytesPerUnit = 3;
    const std::size_t start = bytes.size();
    bytes.resize(start + kMaxBytesPerUnit * text.size());
    char* end = bytes.data() + start;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char16_t unit = text[i];
        if (VoIsHighSurrogate(unit)) {
            // The increment skips the next unit even if it isn't a low surrogate.
            if (++i < text.size() && VoIsLowSurrogate(text[i]))
                end = EncodeCharacter(0x10000u + ((unit - 0xD800u) << 10) + (text[i] - 0xDC00u), end);
        } else if (!VoIsLowSurrogate(unit)) {
            end = EncodeCharacter(unit, end);
        }
    }
    bytes.resize(static_cast<std::size_t>(end - bytes.data()));
}

std::string VoEncodeUTF8(std::u16string_view text) {
    std::string bytes;
    VoAppendUTF8(text, bytes);
    return bytes;
}
