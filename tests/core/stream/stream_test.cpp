/*
 * Tests the stream base class and the streams built on it or wrapped around another stream. Memory
 * streams serve as source and target, so the tests can compare the bytes beneath a wrapper with
 * what the wrapper reports. The wrappers use the position of the stream below them, which is why
 * several tests move that stream first or check where it ends up.
 */
#include "core/stream/buffered_stream.h"
#include "core/stream/hexa_stream.h"
#include "core/stream/memory_stream.h"
#include "core/stream/size_stream.h"
#include "support/expect_error.h"
#include "support/stream_text.h"

#include <array>

namespace {

constexpr auto kStart = VoSeekOrigin::kStart;
constexpr auto kCurrent = VoSeekOrigin::kCurrent;
constexpr auto kEnd = VoSeekOrigin::kEnd;

/// Reads all lines with a buffer of this size. Returns each line with its `VoLineResult`, for example "ab:0".
std::string ReadLines(VoStream& stream, std::size_t bufferSize) {
    std::string lines;
    std::vector<char> buffer(bufferSize);
    VoLineResult result;
    // The last call, which finds no more data, is listed too, so the result for "ab" ends in ":2".
    do {
        result = stream.ReadLine(buffer);
        lines += std::string(buffer.data()) + ":" + std::to_string(static_cast<int>(result)) + " ";
    } while (result != VoLineResult::kNoMoreData);
    return lines;
}

/// An endless stream of the bytes 0, 1, 2 and so on, which can only move forward.
class ForwardStream final : public VoStream {
public:
    std::size_t Read(std::span<std::byte> buffer) override {
        // The cast keeps the low 8 bits, so the values start again at 0 after 255.
        for (std::byte& byte : buffer)
            byte = static_cast<std::byte>(position_++);
        return buffer.size();
    }
    void Seek(std::int64_t offset, VoSeekOrigin origin) override { SeekByReading(offset, origin); }
    std::int64_t GetPosition() override { return position_; }

private:
    std::int64_t position_ = 0;
};

} // namespace

TEST(MemoryStream, OverwritesAndAppends) {
    VoMemoryStream stream = MakeStream("abcdef");
    stream.Seek(4);
    // The first two bytes replace "ef", the other two extend the data.
    stream.Write(ToBytes("1234"));
    EXPECT_EQ(GetStreamText(stream), "abcd1234");
    stream.Seek(1);
    stream.Write(ToBytes("-"));
    EXPECT_EQ(stream.GetPosition(), 2);
    EXPECT_EQ(GetStreamText(stream), "a-cd1234");
    std::array<std::byte, 10> rest;
    // `GetStreamText` hasn't moved the position, so 8 - 2 = 6 bytes are left.
    EXPECT_EQ(stream.Read(rest), 6u);
    EXPECT_TRUE(stream.IsEndOfStream());
    EXPECT_EQ(stream.Read(rest), 0u);
}

TEST(MemoryStream, SeeksOnlyWithinItsData) {
    VoMemoryStream stream = MakeStream("0123456789");
    // Targets outside the data are moved to its nearest end. The seeks build on each other: -1
    // from 4 gives 3, then 20 more stops at 10. The extreme offsets check that adding them to a
    // position doesn't overflow.
    const struct {
        std::int64_t offset;
        VoSeekOrigin origin;
        std::int64_t position;
    } seeks[] = {
        {-5, kStart, 0}, {4, kStart, 4}, {-1, kCurrent, 3},         {20, kCurrent, 10},
        {-4, kEnd, 6},   {10, kEnd, 10}, {INT64_MAX, kCurrent, 10}, {INT64_MIN, kEnd, 0},
    };
    for (const auto& seek : seeks) {
        stream.Seek(seek.offset, seek.origin);
        EXPECT_EQ(stream.GetPosition(), seek.position) << seek.offset;
    }
    ExpectError([&] { stream.Seek(0, static_cast<VoSeekOrigin>(3)); }, "Invalid seek origin.",
                kVoInvalidArgument);
}

TEST(MemoryStream, CopiesExternalBytesBeforeAChange) {
    std::string foreign = "abc";
    VoMemoryStream stream;
    stream.AttachExternal(ToBytes(foreign));
    // Attaching doesn't copy: the stream uses the caller's memory until the first write, so that
    // memory must stay valid.
    EXPECT_EQ(stream.GetBytes().data(), ToBytes(foreign).data());
    stream.Write(ToBytes("d"));
    EXPECT_EQ(foreign, "abc");
    EXPECT_EQ(GetStreamText(stream), "dbc");
}

TEST(Stream, ReadsLines) {
    VoPartialReadStream plain("ab\r\ncd", 1);
    EXPECT_EQ(ReadLines(plain, 10), "ab:0 cd:0 :2 ");
    VoPartialReadStream smallBuffer("ab\r\ncd", 1);
    // A buffer of 2 holds one character and the terminating zero. After "b", the line ending still
    // has to be read, which gives an empty complete line. "d" has no line ending, so the end of
    // the data follows directly.
    EXPECT_EQ(ReadLines(smallBuffer, 2), "a:1 b:1 :0 c:1 d:1 :2 ");

    // The length is given because the text contains a zero byte. The general `ReadLine` ends a
    // line there, but that of the memory stream keeps the zero in the line.
    const std::string withNul("a\0b\n", 4);
    VoPartialReadStream general(withNul, 1);
    EXPECT_EQ(ReadLines(general, 10), "a:0 b:0 :2 ");
    VoMemoryStream memory = MakeStream(withNul);
    std::array<char, 10> line;
    EXPECT_EQ(memory.ReadLine(line), VoLineResult::kComplete);
    EXPECT_EQ(std::string(line.data(), 3), std::string("a\0b", 3));
}

TEST(Stream, CopiesFromStreamsWithPartialReads) {
    const std::string text(50000, 'x');
    VoPartialReadStream source(text, 7);
    VoMemoryStream target;
    source.CopyTo(target);
    EXPECT_EQ(GetStreamText(target), text);

    VoPartialReadStream numbers(std::string("\x01\x02\x03\x04\x05", 5), 1);
    // The first byte is the lowest one. A single byte is left afterwards, too little for the next
    // number.
    EXPECT_EQ(numbers.ReadNumber<std::uint32_t>(), 0x04030201u);
    ExpectError([&] { numbers.ReadNumber<std::uint16_t>(); }, "Could not read required data from stream.",
                kVoBadData);
}

TEST(Stream, WritesTextAsUTF8AndPadding) {
    VoMemoryStream stream;
    stream.WriteString(VoString::FromWide(u"é"));
    stream.WriteLine("a");
    stream.WritePadding(2000);
    // A negative count writes nothing.
    stream.WritePadding(-1);
    // The literal is split because "a" is a hexadecimal digit and would become part of the escape
    // `\xA9`.
    EXPECT_EQ(GetStreamText(stream), "\xC3\xA9"
                                     "a\n" +
                                         std::string(2000, '\0'));
}

TEST(Stream, ForwardOnlyStreamsSeekByReading) {
    ForwardStream stream;
    stream.Seek(3000, kStart);
    // Staying at the same position isn't a backward seek and must work.
    stream.Seek(0, kCurrent);
    EXPECT_EQ(stream.GetPosition(), 3000);
    ExpectError([&] { stream.Seek(-1, kCurrent); },
                "Service \"backward seek in a stream\" is not implemented.", kVoNotImplemented);
    ExpectError([&] { stream.Seek(0, kEnd); }, "Service \"stream size detection\" is not implemented.",
                kVoNotImplemented);
}

TEST(SizeStream, AccessesPartOfAnotherStream) {
    VoMemoryStream target = MakeStream("0123456789");
    target.Seek(2);
    // The window begins at the target's current position and covers "23456".
    VoSizeStream window(target, 5, true);
    std::array<std::byte, 10> buffer;
    EXPECT_EQ(window.Read(buffer), 5u);
    EXPECT_EQ(static_cast<char>(buffer[4]), '6');
    EXPECT_TRUE(window.IsEndOfStream());

    // Two before the end is 3 in the window, which is 2 + 3 = 5 in the target.
    window.Seek(-2, kEnd);
    EXPECT_EQ(target.GetPosition(), 5);
    // The two bytes that fit are written before the error, so the target changes to "01234ab789".
    ExpectError([&] { window.Write(ToBytes("abc")); },
                "The stream cannot be written, because its size is out of range.", kVoBadData);
    EXPECT_EQ(GetStreamText(target), "01234ab789");
    ExpectError([&] { VoSizeStream(target, 5, false).Seek(0); },
                "Seeking operation is forbidden for the size-stream.", kVoBadData);
}

TEST(HexaStream, StoresBytesAsHexadecimalText) {
    VoMemoryStream text;
    VoHexaStream bytes(text);
    std::string all;
    for (int i = 0; i < 256; ++i)
        all += static_cast<char>(i);
    bytes.Write(ToBytes(all));
    EXPECT_EQ(GetStreamText(text).substr(0, 6), "000102");
    // Byte 253 begins at 2 * 253 = 506, since each byte takes two characters.
    EXPECT_EQ(GetStreamText(text).substr(506), "FDFEFF");
    EXPECT_EQ(bytes.GetSize(), 256);

    bytes.Seek(10);
    std::array<std::byte, 300> buffer;
    // From position 10, 256 - 10 = 246 bytes remain, fewer than the buffer holds.
    EXPECT_EQ(bytes.Read(buffer), 246u);
    EXPECT_EQ(buffer[245], std::byte{255});
}

TEST(HexaStream, ConvertsStreamsToTextAndBack) {
    VoMemoryStream source = MakeStream("-\x0A\xFF");
    // The conversion starts at the current position, so "-" is left out.
    source.Seek(1);
    EXPECT_EQ(source.ReadAsHexText().ToUTF8(), "0AFF");
    VoMemoryStream target;
    // Both letter cases are accepted, and the single digit at the end is dropped.
    target.WriteHexText("0aFF7");
    EXPECT_EQ(GetStreamText(target), "\x0A\xFF");
    ExpectError([&] { target.WriteHexText("G1"); }, "Invalid character to be converted to a number.");
}

TEST(BufferedStream, ReadsAtAnyPosition) {
    std::string text;
    for (int i = 0; text.size() < 20'000; ++i)
        text += std::to_string(i);
    VoMemoryStream source = MakeStream(text);
    // The buffered stream must take over this position instead of starting at 0.
    source.Seek(10);
    VoBufferedStream stream(source);
    EXPECT_EQ(stream.GetPosition(), 10);
    // The ranges include a long one, a jump back to 100 and one beyond the end. The text has 20002
    // characters, so the last range yields 4 instead of 9.
    for (const auto& [start, size] :
         {std::pair{0u, 4u}, {2, 8}, {4090, 20}, {4094, 5000}, {100, 9000}, {19'998, 9}}) {
        std::string part(size, '\0');
        stream.Seek(start);
        part.resize(stream.ReadUntilFull(std::as_writable_bytes(std::span(part))));
        EXPECT_EQ(part, text.substr(start, size));
        EXPECT_EQ(stream.GetPosition(), static_cast<std::int64_t>(start + part.size()));
    }
}

TEST(BufferedStream, ClearsItsCacheAfterAFailedRead) {
    std::string digits(20'000, '7');
    // Two digits make a byte, so this spoils byte 5500.
    digits[11'000] = 'G';
    VoMemoryStream text = MakeStream(digits);
    VoHexaStream source(text);
    VoBufferedStream stream(source);
    EXPECT_EQ(stream.ReadNumber<std::uint8_t>(), 0x77);
    stream.Seek(4096);
    // Byte 4096 itself is valid, but the stream reads ahead and meets the bad one.
    EXPECT_THROW(stream.ReadNumber<std::uint8_t>(), VoException);
    text.Seek(0);
    // Changes the text beneath both wrappers. If the cache had survived the error, the read below
    // could still return 0x77.
    text.Write(ToBytes("12"));
    stream.Seek(0);
    EXPECT_EQ(stream.ReadNumber<std::uint8_t>(), 0x12) << "reads the value again";
}
