/*
 * Converts bytes to hexadecimal digits and back in blocks of up to 128 bytes, so that the digits
 * fit into a fixed array on the stack and the target gets few calls.
 */
#include "core/stream/hexa_stream.h"

#include <algorithm>
#include <array>

namespace {

constexpr std::size_t kMaxBlockBytes = 128;

std::byte GetDigitValue(std::byte character) {
    // The sign extension turns bytes from 0x80 into code units from 0xFF80, which aren't
    // hexadecimal digits.
    return static_cast<std::byte>(
        VoHexDigitValue(static_cast<char16_t>(static_cast<signed char>(character))));
}

} // namespace

void VoHexaStream::Write(std::span<const std::byte> bytes) {
    std::array<std::byte, 2 * kMaxBlockBytes> digits;
    while (!bytes.empty()) {
        const auto block = bytes.first(std::min(bytes.size(), kMaxBlockBytes));
        auto* digit = digits.data();
        for (const std::byte byte : block) {
            *digit++ = static_cast<std::byte>("0123456789ABCDEF"[std::to_integer<int>(byte >> 4)]);
            *digit++ = static_cast<std::byte>("0123456789ABCDEF"[std::to_integer<int>(byte & std::byte{15})]);
        }
        target_.Write(std::span(digits).first(2 * block.size()));
        bytes = bytes.subspan(block.size());
    }
}

std::size_t VoHexaStream::Read(std::span<std::byte> buffer) {
    std::array<std::byte, 2 * kMaxBlockBytes> digits;
    std::size_t decoded = 0;
    while (decoded < buffer.size()) {
        const std::size_t wanted = std::min(buffer.size() - decoded, kMaxBlockBytes);
        // The division drops a single digit at the end of the text, so 5 digits give 2 bytes.
        const std::size_t pairs = target_.ReadUntilFull(std::span(digits).first(2 * wanted)) / 2;
        for (std::size_t i = 0; i < pairs; ++i)
            buffer[decoded++] = GetDigitValue(digits[2 * i]) << 4 | GetDigitValue(digits[2 * i + 1]);
        if (pairs < wanted)
            break;
    }
    return decoded;
}

void VoHexaStream::Seek(std::int64_t offset, VoSeekOrigin origin) {
    // Each byte takes two digits, so byte 10 starts at digit 20.
    target_.Seek(2 * offset, origin);
}
