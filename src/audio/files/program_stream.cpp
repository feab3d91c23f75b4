#include "audio/files/program_stream.h"

#include <algorithm>
#include <array>

namespace {

/// The last byte of a start code. Each pack and each packet begins with such a code: the bytes 00 00 01 xx.
/// Values below `kProgramEnd` only occur within packets.
enum StartCode : std::uint8_t { kProgramEnd = 0xB9, kPack = 0xBA, kFirstAudioTrack = 0xC0 };

template <std::size_t count>
bool ReadAll(VoStream& stream, std::array<std::uint8_t, count>& bytes) {
    return stream.ReadUntilFull(std::as_writable_bytes(std::span(bytes))) == count;
}

/// Moves to the next byte that isn't 0. Gives up after 64 MB, because reading all zeros of a large incomplete
/// download could take long.
void SkipZeros(VoStream& stream) {
    constexpr int kMaxZeros = 64 << 20;
    std::array<std::byte, 512> block;
    for (std::size_t zeros = 0; zeros < kMaxZeros; zeros += block.size()) {
        const auto end = block.begin() + stream.ReadUntilFull(block);
        const auto next =
            std::find_if(block.begin(), end, [](std::byte byte) { return byte != std::byte{0}; });
        if (next != block.end()) {
            stream.Seek(next - end, VoSeekOrigin::kCurrent);
            return;
        }
    }
}

/// Reads the next start code, and skips zeros before it. Video CDs contain 20 zeros after each audio packet.
/// Returns false at the end of the stream.
bool ReadStartCode(VoStream& stream, std::array<std::uint8_t, 4>& code) {
    if (!ReadAll(stream, code))
        return false;
    if (code[0] != 0 || code[1] != 0 || code[2] != 0)
        return true;
    stream.Seek(-1, VoSeekOrigin::kCurrent);
    SkipZeros(stream);
    std::array<std::uint8_t, 2> end; // the bytes after the two zeros of the start code
    if (!ReadAll(stream, end))
        return false;
    code = {0, 0, end[0], end[1]};
    return true;
}

/// Skips the header of a pack, which contains a clock and a data rate. In MPEG-2, the header is longer and
/// may end with padding.
void SkipPackHeader(VoStream& stream) {
    std::array<std::uint8_t, 8> header;
    if (!ReadAll(stream, header) || header[0] >> 6 != 1)
        return;
    std::array<std::uint8_t, 2> end;
    if (ReadAll(stream, end))
        stream.Seek(end[1] & 7, VoSeekOrigin::kCurrent);
}

/// Removes the header of a packet. The format of the header differs between MPEG-1 and MPEG-2.
std::span<const std::byte> GetPayload(std::span<const std::byte> packet) {
    const auto at = [&](std::size_t i) {
        return i < packet.size() ? std::to_integer<unsigned>(packet[i]) : 0;
    };
    std::size_t start = 0;
    if (at(0) >> 6 == 2) { // MPEG-2 stores the length of the header
        start = 3 + at(2);
    } else {
        while (at(start) == 0xFF) // padding
            ++start;
        if (at(start) >> 6 == 1) // optional field with the size of the decoder's buffer
            start += 2;
        const unsigned times = at(start) >> 4; // 2 if one time stamp follows, 3 if two follow
        start += times == 2 ? 5 : times == 3 ? 10 : 1;
    }
    return packet.subspan(std::min(start, packet.size()));
}

} // namespace

std::size_t VoProgramStreamAudio::Read(std::span<std::byte> buffer) {
    if (IsEndOfStream())
        return 0;
    const std::size_t count = std::min(buffer.size(), unreadPayload_.size());
    std::copy_n(unreadPayload_.begin(), count, buffer.begin());
    unreadPayload_ = unreadPayload_.subspan(count);
    return count;
}

bool VoProgramStreamAudio::ReadNextPacket() {
    std::array<std::uint8_t, 4> code;
    while (ReadStartCode(stream_, code) && code[0] == 0 && code[1] == 0 && code[2] == 1 &&
           code[3] >= kProgramEnd) {
        if (code[3] == kProgramEnd)
            continue;
        if (code[3] == kPack) {
            SkipPackHeader(stream_);
            continue;
        }
        std::array<std::uint8_t, 2> length;
        if (!ReadAll(stream_, length))
            return false;
        const int size = length[0] << 8 | length[1];
        if (code[3] != kFirstAudioTrack) {
            stream_.Seek(size, VoSeekOrigin::kCurrent);
            continue;
        }
        packet_.resize(static_cast<std::size_t>(size));
        packet_.resize(stream_.ReadUntilFull(packet_));
        unreadPayload_ = GetPayload(packet_);
        if (!unreadPayload_.empty())
            return true;
    }
    return false;
}
