/*
 * Provides the base behaviour of byte streams: basic operations such as reading and seeking throw
 * until a subclass overrides them, and the helpers are built on the virtual `Read` and `Write`. A
 * `Read` that returns 0 ends the reading loops, whereas a short count just continues them. Seeking
 * has two forms: a clamped calculation for streams that know their size, and skipping forward by
 * reading.
 */
#include "core/stream/stream.h"

#include "core/error/exception.h"
#include "core/stream/hexa_stream.h"
#include "core/stream/memory_stream.h"

#include <algorithm>
#include <array>

namespace {

std::int64_t GetSeekBase(std::int64_t size, std::int64_t position, VoSeekOrigin origin) {
    switch (origin) {
    case VoSeekOrigin::kStart:
        return 0;
    case VoSeekOrigin::kCurrent:
        return position;
    case VoSeekOrigin::kEnd:
        return size;
    }
    // Reached if an integer outside the enumeration was cast to `VoSeekOrigin`.
    VoThrow("Invalid seek origin.", kVoInvalidArgument);
}

} // namespace

void VoThrowStreamReadError() {
    VoThrow(VoTranslate("Could not read required data from stream."), kVoBadData);
}

std::int64_t VoComputeSeekPosition(std::int64_t size, std::int64_t position, std::int64_t offset,
                                   VoSeekOrigin origin) {
    const std::int64_t base = GetSeekBase(size, position, origin);
    // Clamps the offset instead of the sum, so a huge offset can't overflow. With size 100,
    // position 40 and offset 80 from the current position, the offset becomes 60 and the result
    // 100.
    return base + std::clamp(offset, -base, size - base);
}

void VoStream::Write(std::span<const std::byte>) {
    VoThrowNotImplemented("write to stream");
}

std::size_t VoStream::Read(std::span<std::byte>) {
    VoThrowNotImplemented("read from stream");
}

void VoStream::Seek(std::int64_t, VoSeekOrigin) {
    VoThrowNotImplemented("seek in a stream");
}

std::int64_t VoStream::GetPosition() {
    VoThrowNotImplemented("get stream position");
}

void VoStream::Flush() {
    VoThrowNotImplemented("flush stream");
}

bool VoStream::IsEndOfStream() {
    VoThrowNotImplemented("end of stream test");
}

void VoStream::Truncate() {
    VoThrowNotImplemented("truncate stream");
}

std::int64_t VoStream::GetSize() {
    VoThrowNotImplemented("stream size detection");
}

bool VoStream::IsOpen() {
    return true;
}

void VoStream::WritePadding(std::int64_t zeroCount) {
    constexpr std::array<std::byte, 1024> kZeros{};
    // For 2500 zeros this writes 1024, 1024 and 452 bytes. A zero or negative count writes
    // nothing.
    for (; zeroCount > 0; zeroCount -= static_cast<std::int64_t>(kZeros.size()))
        Write(std::span(kZeros).first(
            static_cast<std::size_t>(std::min<std::int64_t>(zeroCount, kZeros.size()))));
}

void VoStream::WriteString(const VoString& text) {
    const std::string bytes = text.ToUTF8();
    Write(std::as_bytes(std::span(bytes)));
}

void VoStream::WriteLine(const VoString& text) {
    const std::string bytes = text.ToUTF8() + '\n';
    Write(std::as_bytes(std::span(bytes)));
}

void VoStream::CopyTo(VoStream& target) {
    std::array<std::byte, 16384> buffer;
    while (const std::size_t count = Read(buffer))
        target.Write(std::span(buffer).first(count));
}

std::size_t VoStream::ReadUntilFull(std::span<std::byte> buffer) {
    std::size_t filled = 0;
    while (filled < buffer.size()) {
        const std::size_t count = Read(buffer.subspan(filled));
        if (count == 0)
            break;
        filled += count;
    }
    return filled;
}

void VoStream::ReadExactly(std::span<std::byte> buffer) {
    if (ReadUntilFull(buffer) < buffer.size())
        VoThrowStreamReadError();
}

VoLineResult VoStream::ReadLine(std::span<char> buffer) {
    return ReadLineInto(buffer, true);
}

VoLineResult VoStream::ReadLineInto(std::span<char> buffer, bool stopsAtNul) {
    if (buffer.empty())
        return VoLineResult::kBufferFull;
    std::size_t length = 0;
    VoLineResult result = VoLineResult::kComplete;
    for (;;) {
        // Keeps one element for the final NUL. The check comes before the read, so no byte is
        // taken that the buffer can't hold: with 4 elements, "abcdef" gives "abc", and the next
        // call starts at "d".
        if (length + 1 == buffer.size()) {
            result = VoLineResult::kBufferFull;
            break;
        }
        char character;
        if (Read(std::as_writable_bytes(std::span(&character, 1))) == 0) {
            // Text at the end without a line feed is still a complete line; the next call reports
            // `kNoMoreData`.
            if (length == 0)
                result = VoLineResult::kNoMoreData;
            break;
        }
        if (character == '\n' || (character == '\0' && stopsAtNul))
            break;
        if (character != '\r')
            buffer[length++] = character;
    }
    buffer[length] = '\0';
    return result;
}

VoString VoStream::ReadAsHexText() {
    VoMemoryStream characters;
    VoHexaStream digits(characters);
    CopyTo(digits);
    const auto text = characters.GetBytes();
    return VoString::FromNarrow({reinterpret_cast<const char*>(text.data()), text.size()});
}

void VoStream::WriteHexText(const VoString& text) {
    const std::string characters = text.ToUTF8();
    VoMemoryStream source;
    // The bytes aren't copied, so `characters` has to outlive `source`; its earlier declaration
    // ensures that.
    source.AttachExternal(std::as_bytes(std::span(characters)));
    VoHexaStream(source).CopyTo(*this);
}

void VoStream::SeekByReading(std::int64_t offset, VoSeekOrigin origin) {
    std::int64_t distance = offset;
    // Asks for the size just for `kEnd`, and for the position unless the seek is relative, because
    // a stream that lacks these operations throws. From position 10, an absolute seek to 25 reads
    // 15 bytes.
    if (origin != VoSeekOrigin::kCurrent)
        distance += GetSeekBase(origin == VoSeekOrigin::kEnd ? GetSize() : 0, 0, origin) - GetPosition();
    if (distance < 0)
        VoThrowNotImplemented("backward seek in a stream");
    std::array<std::byte, 1024> skipped;
    while (distance > 0) {
        const auto wanted = static_cast<std::size_t>(std::min<std::int64_t>(distance, skipped.size()));
        const std::size_t count = Read(std::span(skipped).first(wanted));
        // A seek past the end stops there without an error.
        if (count == 0)
            break;
        distance -= static_cast<std::int64_t>(count);
    }
}
