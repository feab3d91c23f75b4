/*
 * Builds small PNG files with EncodePng and checks what the reader makes of them. Good files must
 * give exact pixels, and damaged ones must fail with one general message and without a large
 * growth in memory. The last tests check how far the reader goes into a stream and how it treats
 * paths on disk. Most files live only in a memory stream; the temporary folder is needed for the
 * path tests alone.
 */
#include "graphics/image_reader.h"
#include "support/expect_error.h"
#include "support/pixels.h"
#include "support/png_file.h"
#include "support/stream_text.h"
#include "support/temporary_folder.h"

#include <gtest/gtest.h>

#include <sys/resource.h>
#include <sys/stat.h>
#include <vector>

using namespace std::string_literals;

namespace {

/// A stream that throws when it is read.
class BrokenStream final : public VoStream {
public:
    std::size_t Read(std::span<std::byte>) override { VoThrow("The disk is gone."); }
    std::int64_t GetSize() override { return 1000; }
    std::int64_t GetPosition() override { return 0; }
};

} // namespace

TEST(PngReader, ReadsEveryKindOfPixel) {
    const std::string rgb = "\x11\x22\x33"s;
    // The parts are width, height, bit depth, colour type, interlacing, palette, transparency and
    // rows. Each row starts with a filter byte, here 0 for no filter. The s suffix matters,
    // because a plain literal would end at that zero.
    const struct {
        const char* name;
        PngParts parts;
        bool isIndexed;
        // Alpha is the top byte, so the samples 11 22 33 80 become 0x80112233. Small grey samples
        // are stretched to 8 bits: 8 of 15 becomes 0x88. In the 2-bit case, 0x1c holds the indexes
        // 0, 1 and 3, and index 3 is beyond the two palette entries, so it gives 0x00000000. Where
        // a transparency chunk is present, the expected pixels stay opaque.
        std::vector<std::uint32_t> pixels;
    } cases[] = {
        {"colour", {2, 1, 8, 2, 0, "", "", "\0\x11\x22\x33\x44\x55\x66"s}, false, {0xff112233, 0xff445566}},
        {"colour with alpha",
         {1, 2, 8, 6, 0, "", "", "\0\x11\x22\x33\x80\0\xff\xff\xff\0"s},
         false,
         {0x80112233, 0x00ffffff}},
        {"16 bits",
         {2, 1, 16, 2, 0, "", "", "\0\x11\x11\x22\x22\x33\x33\xff\xff\0\0\x80\x80"s},
         false,
         {0xff112233, 0xffff0080}},
        {"16 bits with alpha",
         {1, 1, 16, 6, 0, "", "", "\0\x11\x11\x22\x22\x33\x33\x80\x80"s},
         false,
         {0x80112233}},
        {"grey with alpha", {2, 1, 8, 4, 0, "", "", "\0\x70\x80\xff\0"s}, false, {0x80707070, 0x00ffffff}},
        {"16-bit grey with alpha", {1, 1, 16, 4, 0, "", "", "\0\x70\x70\x80\x80"s}, false, {0x80707070}},
        {"grey", {2, 1, 8, 0, 0, "", "", "\0\x70\xff"s}, true, {0xff707070, 0xffffffff}},
        {"16-bit grey", {2, 1, 16, 0, 0, "", "", "\0\x70\x70\xff\xff"s}, true, {0xff707070, 0xffffffff}},
        {"4-bit grey", {3, 1, 4, 0, 0, "", "", "\0\x0f\x80"s}, true, {0xff000000, 0xffffffff, 0xff888888}},
        {"1-bit grey", {3, 1, 1, 0, 0, "", "", "\0\xa0"s}, true, {0xffffffff, 0xff000000, 0xffffffff}},
        {"palette", {2, 1, 8, 3, 0, "\1\2\3" + rgb, "\0"s, "\0\1\0"s}, true, {0xff112233, 0xff010203}},
        {"2-bit palette, too short",
         {3, 1, 2, 3, 0, "\1\2\3" + rgb, "", "\0\x1c"s},
         true,
         {0xff010203, 0xff112233, 0x00000000}},
        {"transparent colour", {1, 1, 8, 2, 0, "", "\0\x11\0\x22\0\x33"s, "\0"s + rgb}, false, {0xff112233}},
        {"interlaced colour",
         {2, 2, 8, 2, 1, "", "", "\0"s + rgb + "\0\1\1\1\0\2\2\2\3\3\3"s},
         false,
         {0xff112233, 0xff010101, 0xff020202, 0xff030303}},
        {"interlaced palette",
         {2, 2, 4, 3, 1, "\1\2\3" + rgb, "", "\0\x10\0\0\0\1"s},
         true,
         {0xff112233, 0xff010203, 0xff010203, 0xff112233}},
    };
    for (const auto& [name, parts, isIndexed, pixels] : cases) {
        SCOPED_TRACE(name);
        VoMemoryStream stream = MakeStream(EncodePng(parts));
        const VoBitmap bitmap = VoReadPng(stream);
        EXPECT_EQ(bitmap.IsIndexed(), isIndexed);
        EXPECT_EQ(bitmap.GetWidth(), static_cast<int>(parts.width));
        EXPECT_EQ(GetPixels(bitmap), pixels);
        EXPECT_TRUE(bitmap.IsForScreen());
    }
}

TEST(PngReader, RejectsDamagedFiles) {
    const std::string file = EncodePng({2, 1, 8, 2, 0, "", "", "\0\x11\x22\x33\x44\x55\x66"s});
    // This is the offset of the chunk's name, and its four-byte length comes just before. So
    // pixels - 4 cuts the file ahead of the whole chunk, and pixels + 8 keeps the name and four
    // bytes of data.
    const std::size_t pixels = file.find("IDAT");
    // Each case should have a single defect. The row of the image that is 4097 pixels wide is
    // complete, for example: one filter byte and 513 bytes of 1-bit pixels make 514.
    const std::string cases[] = {
        "",
        "not a picture at all",
        file.substr(0, 30),
        file.substr(0, pixels + 8),
        EncodePng({2, 2, 8, 2, 0, "", "", "\0\x11\x22\x33\x44\x55\x66"s}), // a row is missing
        EncodePng({2, 1, 7, 2, 0, "", "", "\0"s}),
        EncodePng({1, 1, 8, 3, 0, "", "", "\0\0"s}),                    // no palette
        EncodePng({1, 1, 8, 3, 0, std::string(900, 'x'), "", "\0\0"s}), // more than 256 colors
        EncodePng({999'999, 999'999, 8, 6, 0, "", "", "\0"s}),
        EncodePng({4097, 1, 1, 0, 0, "", "", std::string(514, '\0')}),        // larger than the maximum width
        file.substr(0, pixels - 4) + EncodePngNumber(0x7fffffff) + "anyX...", // claims a size of 2 GB
        file.substr(0, pixels - 4) + EncodePngNumber(0x7fffffff) + "tEXt...",
    };
    const auto getPeakMemory = [] {
        rusage usage{};
        ::getrusage(RUSAGE_SELF, &usage);
        return usage.ru_maxrss;
    };
    // The peak may come from the program that started the test. So only its growth is checked.
    const long oldPeakMemory = getPeakMemory();
    for (const std::string& content : cases) {
        SCOPED_TRACE(content.size());
        VoMemoryStream stream = MakeStream(content);
        ExpectError([&] { VoReadPng(stream); }, "Error loading a PNG file.");
    }
    // The peak never falls, so one look after the loop covers all cases. On Linux the unit is
    // kilobytes, which makes the limit 1 GiB, half of what the lying chunks claim.
    EXPECT_LT(getPeakMemory() - oldPeakMemory, 1 << 20)
        << "kilobytes: the reader must not reserve the size that a damaged file claims";
    // An error of the stream itself must arrive with its own message, not as the general one for
    // bad PNG content.
    BrokenStream broken;
    ExpectError([&] { VoReadPng(broken); }, "The disk is gone.");
}

TEST(PngReader, IgnoresDataAfterTheLastRow) {
    VoMemoryStream stream =
        MakeStream(EncodePng({1, 1, 8, 0, 0, "", "", "\0\x70"s + std::string(30 << 20, '\0')}));
    EXPECT_EQ(GetPixels(VoReadPng(stream)), std::vector<std::uint32_t>{0xff707070});
    // Deflate shrinks data by about 1032 to 1 at best, so 30 MiB of zeros still fill some 30,000
    // bytes. A position below 20,000 proves that the reader stopped early.
    EXPECT_LT(stream.GetPosition(), 20'000);
}

TEST(PngReader, LoadsFiles) {
    const VoTemporaryFolder folder;
    const VoString pipe = ToVoPath(folder / "pipe.png");
    // Without the pipe, the next check would pass merely because the file is missing, so the test
    // stops here on failure.
    ASSERT_EQ(::mkfifo(pipe.ToUTF8().c_str(), 0600), 0);
    // Nobody writes to this pipe, so an ordinary blocking open for reading would hang the test.
    EXPECT_THROW(VoLoadPngFile(pipe), VoException) << "doesn't wait for data in a pipe";
    WriteWholeFile(folder / "dot.png", EncodePng({1, 1, 8, 0, 0, "", "", "\0\x70"s}));
    EXPECT_EQ(GetPixels(VoLoadPngFile(ToVoPath(folder / "dot.png"))), std::vector<std::uint32_t>{0xff707070});
}
