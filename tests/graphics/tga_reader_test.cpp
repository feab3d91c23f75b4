/*
 * Builds small TGA files in memory and compares the pixels or the error that VoReadTga gives for
 * them. Tga describes a header, its With method puts the header, identification and data together,
 * and Read passes the result through a stream to the reader. The last test takes the route through
 * a resource instead.
 */
#include "data/resources/resource_library.h"
#include "graphics/image_reader.h"
#include "support/expect_error.h"
#include "support/pixels.h"
#include "support/stream_text.h"

#include <gtest/gtest.h>

#include <vector>

using namespace std::string_literals;

namespace {

// The cases initialize the fields by position, so a new field belongs at the end, or the existing
// cases change their meaning.
struct Tga {
    int width = 0;
    int height = 0;
    int depth = 24;
    int descriptor = 0x20; ///< 0x20: the top row comes first
    bool isCompressed = false;
    int mapLength = 0; ///< number of colors, or 0 for no color map
    int mapDepth = 24;
    std::string identification = "";

    // Writes the 18 bytes of the header. Numbers of two bytes have the low byte first, and the
    // conversion to char keeps just the low 8 bits of each int: a width of 0x7fff becomes ff 7f.
    // The type depends on the compression alone, even with a color map or 8 bits per pixel.
    std::string With(const std::string& data) const {
        const int bytes[] = {static_cast<int>(identification.size()),
                             mapLength != 0,
                             isCompressed ? 10 : 2,
                             0,
                             0,
                             mapLength,
                             mapLength >> 8,
                             mapDepth,
                             0,
                             0,
                             0,
                             0,
                             width,
                             width >> 8,
                             height,
                             height >> 8,
                             depth,
                             descriptor};
        return std::string(std::begin(bytes), std::end(bytes)) + identification + data;
    }
};

std::vector<std::uint32_t> Read(const std::string& file) {
    VoMemoryStream stream = MakeStream(file);
    return GetPixels(VoReadTga(stream));
}

} // namespace

// The files store blue, green, red and alpha in this order, while the expected values are ARGB
// with the top row first. In 16 bits, each color has 5 bits that become the upper bits of a byte,
// so 31 gives 0xf8, and the top bit gives an alpha of 0x80 or 0. In compressed data, 0x83 repeats
// the next value 4 times, even into the next row, and 1 announces 2 single values. A color index
// outside the map gives 0. Data with a zero byte needs the suffix s, or the string would end
// there.
TEST(TgaReader, ReadsEveryKindOfPixel) {
    const struct {
        const char* name;
        std::string file;
        std::vector<std::uint32_t> pixels;
    } cases[] = {
        {"24 bits, the bottom row first", Tga{1, 2, 24, 0}.With("\1\2\3\4\5\6"), {0xff060504, 0xff030201}},
        {"32 bits", Tga{1, 1, 32}.With("\x0a\x14\x1e\x28"), {0x281e140a}},
        {"16 bits", Tga{3, 1, 16}.With("\xff\xff\xff\x7f\x41\x04"s), {0x80f8f8f8, 0x00f8f8f8, 0x00081008}},
        {"8 bits", Tga{2, 1, 8}.With("\x70\xff"), {0xff707070, 0xffffffff}},
        {"a run and single values",
         Tga{3, 2, 32, 0x20, true}.With("\x83\1\2\3\4\1\5\6\7\x08\x09\1\1\1"),
         {0x04030201, 0x04030201, 0x04030201, 0x04030201, 0x08070605, 0x01010109}},
        {"a run beyond the last pixel", Tga{2, 1, 8, 0x20, true}.With("\xff\x70"), {0xff707070, 0xff707070}},
        {"colour map",
         Tga{3, 1, 8, 0x20, false, 2}.With("\1\2\3\4\5\6\1\0\2"s),
         {0xff060504, 0xff030201, 0x00000000}},
        {"colour map with alpha",
         Tga{2, 1, 8, 0x20, true, 1, 32}.With("\1\2\3\4\x81\0"s),
         {0x04030201, 0x04030201}},
        {"identification", Tga{1, 1, 8, 0x20, false, 0, 0, std::string(200, 'x')}.With("\x70"), {0xff707070}},
        {"no width", Tga{0, 5}.With(""), {}},
        {"a height below 0", Tga{5, 0x8001}.With(""), {}},
    };
    for (const auto& [name, file, pixels] : cases) {
        SCOPED_TRACE(name);
        EXPECT_EQ(Read(file), pixels);
    }
}

// Each file breaks one rule. The first is one byte shorter than a header. The 257 colors come with
// 800 bytes, more than they need, so the size of the map must cause the error and not missing
// data. The last file claims about a billion pixels but has data for one run of 128.
TEST(TgaReader, RejectsDamagedFiles) {
    const struct {
        std::string file;
        const char* message;
    } cases[] = {
        {std::string(17, '\0'), "Invalid file contents. No TGA header present."},
        {Tga{1, 1, 8, 0, false, 257}.With(std::string(800, 'x')),
         "Invalid file contents. Invalid TGA header."},
        {Tga{1, 1, 8, 0, false, 1, 16}.With("xxxx"), "Invalid file contents. Invalid TGA header."},
        {Tga{1, 1, 15}.With("xxxx"), "Invalid file contents. Invalid TGA header."},
        {Tga{2, 1, 24}.With("xxxxx"), "Could not read required data from stream."},
        {Tga{2, 1, 8, 0, false, 2}.With("xxxxx"), "Could not read required data from stream."},
        {Tga{4, 1, 8, 0, true}.With("\1xx\1x"), "Could not read required data from stream."},
        {Tga{0x7fff, 0x7fff, 32, 0, true}.With("\xffxxxx"), "Could not read required data from stream."},
    };
    for (const auto& damaged : cases)
        ExpectError([&] { Read(damaged.file); }, damaged.message, kVoBadData);
}

TEST(TgaReader, ReadsAResourceAgain) {
    const std::string file = Tga{1, 1, 8}.With("\x70");
    VoXMLItem element;
    element.SetAttribute("id", "dot");
    element.SetAttribute("offset", "0");
    element.SetAttribute("size", VoString::FromInt64(std::ssize(file)));
    const VoResource resource(element, ToBytes(file));
    // The second round fails if the first one leaves something behind in the resource, such as a
    // read position at its end.
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(VoLoadTgaResource(resource).GetPixel(0, 0).ToARGB(), 0xff707070);
}
