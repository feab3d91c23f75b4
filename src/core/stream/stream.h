#pragma once

#include "core/memory/memory_hooks.h"
#include "core/text/string.h"

#include <bit>
#include <concepts>
#include <cstdint>
#include <span>

enum class VoSeekOrigin : int { kStart = 0, kCurrent = 1, kEnd = 2 };

enum class VoLineResult : int { kComplete = 0, kBufferFull = 1, kNoMoreData = 2 };

template <class T>
concept VoNumber = std::integral<T> || std::floating_point<T>;

/// A sequence of bytes. A class supplies what it can do; every other operation raises "Service \"{0}\" is not
/// implemented.". A stream belongs to one thread at a time.
class VoStream : public VoObject {
public:
    /// Writes all of the bytes or raises.
    virtual void Write(std::span<const std::byte> bytes);
    /// Answers how many bytes came; fewer than asked only at the end, except where a class says otherwise.
    virtual std::size_t Read(std::span<std::byte> buffer);
    /// Reads 8-bit text up to a line feed, a NUL or the end of the data and terminates it. Carriage returns
    /// are dropped. A line that doesn't fit goes on with the next call.
    virtual VoLineResult ReadLine(std::span<char> buffer);
    virtual void Seek(std::int64_t offset, VoSeekOrigin origin = VoSeekOrigin::kStart);
    virtual std::int64_t GetPosition();
    /// Returns only when every byte written so far has reached its place, else raises.
    virtual void Flush();
    virtual bool IsEndOfStream();
    /// Ends the stream at the current position.
    virtual void Truncate();
    virtual std::int64_t GetSize();
    virtual bool IsOpen();

    void WritePadding(std::int64_t zeros);
    /// UTF-8, without a terminator.
    void WriteString(const VoString& text);
    void WriteLine(const VoString& text);
    /// Copies from here to the end.
    void CopyTo(VoStream& target);
    /// Fills the buffer as far as there is data, however small the pieces are that come.
    std::size_t ReadUpTo(std::span<std::byte> buffer);
    /// Fills the whole buffer or raises "Could not read required data from stream.".
    void ReadExactly(std::span<std::byte> buffer);

    /// Numbers in files are little-endian and as wide as their type.
    template <VoNumber Number>
    Number ReadNumber() {
        static_assert(std::endian::native == std::endian::little);
        Number number;
        ReadExactly(std::as_writable_bytes(std::span(&number, 1)));
        return number;
    }
    template <VoNumber Number>
    void WriteNumber(Number number) {
        Write(std::as_bytes(std::span(&number, 1)));
    }

    /// The rest of the stream as upper-case hexadecimal text.
    VoString ReadAsHexText();
    /// Writes the bytes that the text spells; an odd last digit is ignored.
    void WriteHexText(const VoString& text);

protected:
    /// `Seek` for streams that only go forward.
    void SeekByReading(std::int64_t offset, VoSeekOrigin origin);
    VoLineResult ReadLineUntil(std::span<char> buffer, bool endsAtNul);
};

/// Where a seek ends in a stream that has that size and position: outside positions become the start or the
/// end.
std::int64_t VoSeekWithin(std::int64_t size, std::int64_t position, std::int64_t offset, VoSeekOrigin origin);
/// "Could not read required data from stream."
[[noreturn]] void VoThrowStreamReadError();
