/*
 * Computes an MD5 digest from the blocks that the base class collects. `DigestBlock` mixes each
 * block of 64 bytes into the four words of the state. `Finish` pads the message, returns the state
 * as the digest and resets the stream for the next message.
 */
#include "core/stream/md5_stream.h"

#include <algorithm>
#include <bit>

namespace {

/// The first 32 bits of the fractional parts of |sin(1)|, |sin(2)|, … |sin(64)|.
constexpr std::uint32_t kSines[64] = {
    0xD76AA478, 0xE8C7B756, 0x242070DB, 0xC1BDCEEE, 0xF57C0FAF, 0x4787C62A, 0xA8304613, 0xFD469501,
    0x698098D8, 0x8B44F7AF, 0xFFFF5BB1, 0x895CD7BE, 0x6B901122, 0xFD987193, 0xA679438E, 0x49B40821,
    0xF61E2562, 0xC040B340, 0x265E5A51, 0xE9B6C7AA, 0xD62F105D, 0x02441453, 0xD8A1E681, 0xE7D3FBC8,
    0x21E1CDE6, 0xC33707D6, 0xF4D50D87, 0x455A14ED, 0xA9E3E905, 0xFCEFA3F8, 0x676F02D9, 0x8D2A4C8A,
    0xFFFA3942, 0x8771F681, 0x6D9D6122, 0xFDE5380C, 0xA4BEEA44, 0x4BDECFA9, 0xF6BB4B60, 0xBEBFBC70,
    0x289B7EC6, 0xEAA127FA, 0xD4EF3085, 0x04881D05, 0xD9D4D039, 0xE6DB99E5, 0x1FA27CF8, 0xC4AC5665,
    0xF4292244, 0x432AFF97, 0xAB9423A7, 0xFC93A039, 0x655B59C3, 0x8F0CCC92, 0xFFEFF47D, 0x85845DD1,
    0x6FA87E4F, 0xFE2CE6E0, 0xA3014314, 0x4E0811A1, 0xF7537E82, 0xBD3AF235, 0x2AD7D2BB, 0xEB86D391,
};
constexpr int kRotations[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};

} // namespace

void VoMD5Stream::DigestBlock(std::span<const std::byte> block) {
    std::array<std::uint32_t, 16> words;
    // The plain copy relies on a little-endian processor, because MD5 reads its words in that byte
    // order.
    std::ranges::copy(block, std::as_writable_bytes(std::span(words)).begin());
    ++blocks_;
    auto [a, b, c, d] = state_;
    for (unsigned step = 0; step < 64; ++step) {
        std::uint32_t mix = 0;
        unsigned word = step;
        switch (step / 16) {
        case 0:
            mix = (b & c) | (~b & d);
            break;
        case 1:
            mix = (b & d) | (c & ~d);
            // The index is reduced modulo 16 below, so step 16 uses word 1 and step 17 uses word
            // 6.
            word = 5 * step + 1;
            break;
        case 2:
            mix = b ^ c ^ d;
            word = 3 * step + 5;
            break;
        default:
            mix = c ^ (b | ~d);
            word = 7 * step;
            break;
        }
        const std::uint32_t sum = a + mix + words[word % 16] + kSines[step];
        a = d;
        d = c;
        c = b;
        b += std::rotl(sum, kRotations[step / 16][step % 4]);
    }
    state_[0] += a;
    state_[1] += b;
    state_[2] += c;
    state_[3] += d;
}

void VoMD5Stream::Reset() {
    VoHashStream::Reset();
    state_ = kInitialState;
    blocks_ = 0;
}

std::array<std::byte, 16> VoMD5Stream::Finish() {
    // The length must be computed before the padding, which changes the number of buffered bytes
    // and can complete a block.
    const std::uint64_t bits = 8 * (blocks_ * kBlockSize + GetBufferedSize());
    // After this byte, an empty message has 1 byte buffered, so (128 - 8 - 1) % 64 = 55 zeros
    // follow. A message of 60 bytes has 61 buffered and gets 59 zeros, which continue into another
    // block.
    WriteNumber<std::uint8_t>(0x80);
    // Write zeros up to the last 8 bytes of the block, which contain the length of the message in bits.
    WritePadding(static_cast<std::int64_t>((2 * kBlockSize - 8 - GetBufferedSize()) % kBlockSize));
    WriteNumber(bits);
    // Copied before `Reset` overwrites the state.
    const State digest = state_;
    Reset();
    return std::bit_cast<std::array<std::byte, 16>>(digest);
}
