#include "core/text/utf8.h"

#include <cstdint>

namespace {

constexpr bool IsHighSurrogate(char16_t unit) {
    return unit >= 0xD800 && unit < 0xDC00;
}
constexpr bool IsLowSurrogate(char16_t unit) {
    return unit >= 0xDC00 && unit < 0xE000;
}

void AppendCodePoint(std::string& bytes, std::uint32_t code) {
    const auto continuation = [&](int shift) { bytes += static_cast<char>(0x80 | ((code >> shift) & 63)); };
    if (code < 0x80) {
        bytes += static_cast<char>(code);
    } else if (code < 0x800) {
        bytes += static_cast<char>(0xC0 | (code >> 6));
        continuation(0);
    } else if (code < 0x10000) {
        bytes += static_cast<char>(0xE0 | (code >> 12));
        continuation(6);
        continuation(0);
    } else {
        bytes += static_cast<char>(0xF0 | (code >> 18));
        continuation(12);
        continuation(6);
        continuation(0);
    }
}

} // namespace

std::u16string VoDecodeUTF8(std::string_view bytes) {
    constexpr std::uint32_t kByteOrderMark = 0xFEFF;
    std::u16string text;
    text.reserve(bytes.size());
    int awaited = 0;
    std::uint32_t code = 0;
    for (const char c : bytes) {
        const auto byte = static_cast<std::uint8_t>(c);
        if (awaited > 0) {
            if ((byte & 0xC0) != 0x80) {
                text += u'\x01';
                awaited = 0;
                continue;
            }
            code = code << 6 | (byte & 0x3F);
            if (--awaited > 0 || code == kByteOrderMark)
                continue;
            if (code > 0xFFFF) {
                text += static_cast<char16_t>(0xD800 + ((code - 0x10000) >> 10));
                text += static_cast<char16_t>(0xDC00 + (code & 0x3FF));
            } else {
                text += static_cast<char16_t>(code);
            }
        } else if (byte < 0x80) {
            text += static_cast<char16_t>(byte);
        } else if ((byte & 0xE0) == 0xC0) {
            awaited = 1;
            code = byte & 0x1F;
        } else if ((byte & 0xF0) == 0xE0) {
            awaited = 2;
            code = byte & 0x0F;
        } else if ((byte & 0xF8) == 0xF0) {
            awaited = 3;
            code = byte & 0x07;
        }
    }
    return text;
}

std::string VoEncodeUTF8(std::u16string_view text) {
    std::string bytes;
    bytes.reserve(text.size());
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char16_t unit = text[i];
        if (IsLowSurrogate(unit))
            continue;
        if (!IsHighSurrogate(unit)) {
            AppendCodePoint(bytes, unit);
            continue;
        }
        if (++i < text.size() && IsLowSurrogate(text[i]))
            AppendCodePoint(bytes, 0x10000u + ((unit - 0xD800u) << 10) + (text[i] - 0xDC00u));
    }
    return bytes;
}
