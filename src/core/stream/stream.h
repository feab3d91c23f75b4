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

/// A sequence of bytes. Subclasses override the operations that they support. All other operations throw
/// "Service \"{0}\" is not implemented.". Two threads must not use a stream at the same time.
class VoStream : public VoObject {
public:
    /// Writes all bytes. Throws on failure.
    virtual void Write(std::span<const std::byte> bytes);
    /// Reads bytes and returns their number. Unless the subclass says otherwise, the number is smaller than
    /// the buffer only at the end of the stream.
    virtual std::size_t Read(std::span<std::byte> buffer);
    /// Reads 8-bit text up to a line feed, a NUL or the end of the stream. Skips carriage returns, and writes
    /// a NUL after the text. If the buffer is too small, the next call reads the rest of the line.
    virtual VoLineResult ReadLine(std::span<char> buffer);
    virtual void Seek(std::int64_t offset, VoSeekOrigin origin = VoSeekOrigin::kStart);
    virtual std::int64_t GetPosition();
    /// Writes all buffered bytes. Throws on failure.
    virtual void Flush();
    virtual bool IsEndOfStream();
    /// Removes all bytes after the current position.
    virtual void Truncate();
    virtual std::int64_t GetSize();
    virtual bool IsOpen();

    void WritePadding(std::int64_t zeroCount);
    /// Writes the text as UTF-8 without a terminating NUL.
    void WriteString(const VoString& text);
    void WriteLine(const VoString& text);
    /// Copies all bytes from the current position to the end.
    void CopyTo(VoStream& target);
    /// Reads until the buffer is full or the stream ends. Returns the number of bytes read.
    std::size_t ReadUntilFull(std::span<std::byte> buffer);
    /// Fills the whole buffer. Throws "Could not read required data from stream." if the stream ends earlier.
    void ReadExactly(std::span<std::byte> buffer);

    /// Reads a little-endian number that has the size of `Number`.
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

    /// Returns the remaining bytes as upper-case hexadecimal text.
    VoString ReadAsHexText();
    /// Writes the bytes that a hexadecimal text represents. If the number of digits is odd, the last digit is
    /// ignored.
    void WriteHexText(const VoString& text);

protected:
    /// Implements `Seek` for streams that can only move forward.
    void SeekByReading(std::int64_t offset, VoSeekOrigin origin);
    VoLineResult ReadLineInto(std::span<char> buffer, bool stopsAtNul);
};

/// Returns the position after a seek, clamped to the stream. `size` and `position` are the size of the stream
/// and its position before the seek.
std::int64_t VoComputeSeekPosition(std::int64_t size, std::int64_t position, std::int64_t offset,
                                   VoSeekOrigin origin);
/// Throws "Could not read required data from stream.".
[[noreturn]] void VoThrowStreamReadError();
