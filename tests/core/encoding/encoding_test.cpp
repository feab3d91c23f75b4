/*
 * Checks the conversion between encoded bytes and UTF-16 text in both directions, and the lookup
 * of codecs by name. ReadLines and Write put a reader or writer around a stream, so most
 * expectations are simple comparisons of strings. The reader tests also cover what depends on its
 * buffering: characters split between reads, a change of the encoding after a block was decoded,
 * and exceptions thrown by the stream.
 */
#include "core/encoding/text_reader.h"
#include "core/encoding/text_writer.h"
#include "support/expect_error.h"
#include "support/stream_text.h"

namespace {

/// Reads the whole text and adds a "|" after each line.
std::u16string ReadLines(VoStream& stream, const VoString& encoding) {
    VoEncodedTextReader reader(stream, encoding);
    std::u16string text;
    std::u16string line;
    while (reader.ReadLine(line))
        text.append(line).append(u"|");
    return text;
}
std::u16string ReadLines(std::string_view bytes, const VoString& encoding) {
    VoMemoryStream stream = MakeStream(bytes);
    return ReadLines(stream, encoding);
}

std::string Write(std::u16string_view text, const VoString& encoding) {
    VoMemoryStream stream;
    VoEncodedTextWriter writer(stream, encoding);
    writer.WriteText(text);
    // The writer may hold back bytes until it is flushed, so this must come before the stream is
    // read.
    writer.Flush();
    return GetStreamText(stream);
}

} // namespace

TEST(Encoding, FindsCodecsByNameAndAlias) {
    const struct {
        VoString name;
        const char* found;
    } names[] = {
        {"", "ascii"},
        {"UTF-8", "utf8"},
        {"Utf8", "utf8"},
        {"utf-16", "utf16"},
        {"latin2", "ISO-8859-2"},
        {"CP1252", "windows-1252"},
        {"iso-8859-1", "windows-1252"},
        {"ISO 8859-8-I", "ISO-8859-8"},
        {"hp-roman8", "roman8"},
    };
    for (const auto& [name, found] : names)
        EXPECT_EQ(VoEncoding::FindCodec(name).GetName().ToUTF8(), found) << name.ToUTF8();
    // The codec that calls itself "ascii" is found by the empty name, but not by its own.
    for (const std::string unknown : {"ascii", "us-ascii", "latin1"})
        ExpectError([&] { VoEncoding::FindCodec(VoString::FromUTF8(unknown)); },
                    "No codec found for encoding " + unknown + ".");
}

TEST(Encoding, ReadsLines) {
    using namespace std::string_view_literals;
    // A last line without a line end still counts, while a line end at the very end adds no empty
    // line. CR LF is one line end, and a zero character ends a line too. With the empty encoding,
    // a byte above 7F is sign-extended: E9 becomes FFE9.
    const struct {
        VoString encoding;
        std::string_view bytes;
        std::u16string_view lines;
    } texts[] = {
        {"utf-8", "ab\r\nc", u"ab|c|"},
        {"utf-8", "ab\n\nc\n", u"ab||c|"},
        {"utf-8", "a\0b"sv, u"a|b|"},
        {"utf-8",
         "\xEF\xBB\xBF"
         "A",
         u"A|"},
        {"utf-8",
         "\xC3"
         "A\xC3\xA9",
         u"\x01"
         u"é|"},                                // the "A" is omitted with the invalid character
        {"utf-8", "a\xC3\nb\xE2\x82", u"a|b|"}, // the line end stays, the incomplete character doesn't
        {"utf-8",
         "\xA9"
         "a\xFF"
         "b",
         u"ab|"}, // bytes that can't begin a character are omitted
        {"utf-8", "\xF0\x9F\x8E\xB5", u"\xD83C\xDFB5|"},
        {"utf-8",
         "\xFF\xFE"
         "a\0\xAC\x20"sv,
         u"a€|"}, // UTF-16, detected by its byte-order mark
        {"utf-16",
         "\xFF\xFE"
         "a\0\r\0\n\0b\0c"sv,
         u"a|b|"},
        {"", "a\xE9", u"a\xFFE9|"},
        {"windows-1252", "\x80\x81", u"€\xFFFD|"},
        {"KOI8-R", "\xCB\xCF\xC4", u"код|"},
        {"ISO-8859-7", "\xA4", u"\xFFFD|"},
        {"ISO-8859-8", "\xAF", u"\x203E|"},
        {"Apple Roman", "\xDB", u"€|"},
    };
    for (const auto& [encoding, bytes, lines] : texts) {
        EXPECT_EQ(ReadLines(bytes, encoding), lines)
            << encoding.ToUTF8() << " " << testing::PrintToString(bytes);
        // Delivers one byte per read, so that byte-order marks, CR LF pairs and multi-byte
        // characters are all split between reads. The lines must be the same as before.
        VoPartialReadStream partialReads(std::string(bytes), 1);
        EXPECT_EQ(ReadLines(partialReads, encoding), lines) << encoding.ToUTF8() << " byte by byte";
    }
}

TEST(Encoding, UTF16NeedsAByteOrderMark) {
    // FE FF is the big-endian mark, which isn't accepted. A single FF is a different error,
    // because the stream ends before the mark is complete.
    ExpectError([] { ReadLines("\xFE\xFF", "utf-16"); }, "Invalid UTF8 header.");
    ExpectError([] { ReadLines("\xFF", "utf-16"); }, "Could not read required data from stream.", kVoBadData);
}

TEST(Encoding, WritesText) {
    const std::u16string text = u"aé€\xD83C\xDFB5";
    // The empty encoding keeps the low byte of the euro sign (20AC gives AC) and of each surrogate
    // (D83C and DFB5 give 3C and B5), but turns "é" into "e". The code pages omit what they can't
    // represent: windows-1252 has the euro sign but not the note, latin2 has neither.
    const struct {
        VoString encoding;
        std::string bytes;
    } texts[] = {
        {"", "ae\xAC\x3C\xB5"},
        {"utf-8", "a\xC3\xA9\xE2\x82\xAC\xF0\x9F\x8E\xB5"},
        {"utf-16",
         {"\xFF\xFE"
          "a\0\xE9\0\xAC\x20\x3C\xD8\xB5\xDF",
          12}},
        {"windows-1252", "a\xE9\x80"},
        {"latin2", "a\xE9"},
    };
    for (const auto& [encoding, bytes] : texts)
        EXPECT_EQ(Write(text, encoding), bytes) << encoding.ToUTF8();
    // The "b" is lost together with the high surrogate before it, because it stands where the low
    // surrogate should be. The surrogates at the beginning and the end disappear alone.
    EXPECT_EQ(Write(u"\xDFB5"
                    u"a\xD83C"
                    u"bc\xD83C",
                    "utf-8"),
              "ac"); // unpaired surrogates are omitted
    EXPECT_EQ(Write(u"\xFFFD", "windows-1252"), "");
}

TEST(TextReader, DecodesCharactersAcrossBuffers) {
    std::string bytes;
    std::u16string lines;
    for (int i = 0; i < 30000; ++i) {
        bytes += "é€\xF0\x9F\x8E\xB5 line\r\n";
        lines += u"é€\xD83C\xDFB5 line|";
    }
    EXPECT_EQ(ReadLines(bytes, "utf-8"), lines);
}

TEST(TextReader, ChangesTheEncodingInTheMiddle) {
    const std::string declaration = "\xC3\xA9<?xml encoding=\"windows-1252\"?>";
    VoMemoryStream stream = MakeStream(declaration + "\xE9" + std::string(10000, '\x80'));
    VoEncodedTextReader reader(stream, "utf-8");
    reader.ReadBlock();
    // The position counts UTF-16 units of the block just read, not bytes. The "é" at the beginning
    // takes two bytes but is one unit, hence the size minus 1. Everything behind the declaration
    // is then decoded again, so E9 becomes "é" and each 80 a euro sign.
    reader.SetEncoding("windows-1252", declaration.size() - 1);
    std::u16string text;
    for (auto piece = reader.ReadBlock(); !piece.empty(); piece = reader.ReadBlock())
        text += piece;
    EXPECT_EQ(text, std::u16string(u"é").append(10000, u'€'));
}

TEST(TextReader, ChangesTheEncodingAfterASurrogatePair) {
    const std::string clef = "\xF0\x9D\x84\x9E";
    // `used` counts the clef as two units although it has four bytes. With clef + ">" and 3 units,
    // the reader must therefore go on at byte 5, which is E9. The result is copied into a string
    // before the reader and its stream are destroyed.
    const auto readBehind = [](const std::string& bytes, std::size_t used) {
        VoMemoryStream stream = MakeStream(bytes);
        VoEncodedTextReader reader(stream, "utf-8");
        reader.ReadBlock();
        reader.SetEncoding("windows-1252", used);
        return std::u16string(reader.ReadBlock());
    };
    EXPECT_EQ(readBehind(clef + ">\xE9", 3), u"é");
    EXPECT_EQ(readBehind(clef + "\xE9", 2), u"é");
    // The whole input is used up, so the next block is empty.
    EXPECT_EQ(readBehind(clef, 2), u"");
}

TEST(TextReader, PassesOnExceptionsOfTheStream) {
    class BrokenStream final : public VoStream {
        // Succeeds once with a single byte and fails from then on, so the error comes after the
        // reader has already received data.
        std::size_t Read(std::span<std::byte> buffer) override {
            if (wasRead_)
                VoThrow("Error reading from file \"a\".", kVoBadData);
            wasRead_ = true;
            buffer[0] = std::byte{'a'};
            return 1;
        }
        bool wasRead_ = false;
    } stream;
    ExpectError([&] { ReadLines(stream, "utf-8"); }, "Error reading from file \"a\".", kVoBadData);
}

TEST(Encoding, DecodesCompleteTextsUnchanged) {
    using namespace std::string_view_literals;
    // Unlike the line reader, DecodeText keeps CR LF and ends at the first zero character, so the
    // "b" never appears. UTF-16 needs no byte-order mark here. C4 8D, 0D 01 and E8 are the same
    // letter, U+010D, in the three encodings.
    const struct {
        VoString encoding;
        std::string_view bytes;
    } blocks[] = {
        {"utf-8", "a\r\n\xc4\x8d\0b"sv},
        {"utf-16", "a\0\r\0\n\0\x0d\x01\0\0b\0"sv},
        {"latin2", "a\r\n\xe8\0b"sv},
    };
    for (const auto& [encoding, bytes] : blocks)
        EXPECT_EQ(VoEncoding::FindCodec(encoding).DecodeText(bytes).ToWide(), u"a\r\n\u010d")
            << encoding.ToUTF8();
}
