/*
 * Builds small libraries in memory, loads them, and reads resources by name. A library consists of
 * three 32-bit numbers, of which the last two are the sizes of index and data, followed by the
 * index and the data. `LoadFromStream` uses the bytes where they are, so the source must outlive
 * the library, while `LoadFromFileStream` makes a copy. A failed load leaves the library empty,
 * even if it held resources before.
 */
#include "data/compression/compression_stream.h"
#include "data/resources/resource_library.h"
#include "support/expect_error.h"
#include "support/stream_text.h"

namespace {

const char kData[] = "firstsecond";
// "One" covers bytes 0 to 4 of `kData`, and "two" bytes 5 to 10. The value 256 for `compressed`
// doesn't cause decompression, whereas 1 does in a later test. `<other/>` lacks all attributes and
// must not disturb loading.
const char kTwoResources[] = "<index><resources>"
                             "<resourceA id=\"One\" offset=\"0\" size=\"5\"/>"
                             "<other/>"
                             "<resourceB id=\"two\" offset=\"5\" size=\"6\" compressed=\"256\"/>"
                             "</resources></index>";

VoMemoryStream Compress(const VoString& text) {
    VoMemoryStream compressed;
    VoZLibStream compressor(compressed, VoCompressionMode::kCompress);
    compressor.WriteString(text);
    compressor.Finish();
    return compressed;
}

/// Returns a library that is preceded by other bytes. The stream is at the beginning of the library.
VoMemoryStream MakeLibraryStream(std::span<const std::byte> index, std::span<const std::byte> data,
                                 std::uint32_t extraIndex = 0, std::uint32_t extraData = 0) {
    VoMemoryStream libraryBytes;
    libraryBytes.WriteString("before");
    libraryBytes.WriteNumber(std::uint32_t{0});
    // The additional sizes are only claimed in the header. No bytes are written for them, so the
    // library appears to be cut off.
    libraryBytes.WriteNumber(static_cast<std::uint32_t>(index.size()) + extraIndex);
    libraryBytes.WriteNumber(static_cast<std::uint32_t>(data.size()) + extraData);
    libraryBytes.Write(index);
    libraryBytes.Write(data);
    // Skips the 6 bytes of "before". Loading must start at the current position, and offsets must
    // not count from the beginning of the stream.
    libraryBytes.Seek(6);
    return libraryBytes;
}

std::string Read(const VoResourceLibrary& library, const VoString& name) {
    return GetStreamText(library.FindResource(name).Open());
}

} // namespace

TEST(ResourceLibrary, FindsResourcesInPlaceAndInACopy) {
    const VoMemoryStream compressedIndex = Compress(kTwoResources);
    for (const auto index : {ToBytes(kTwoResources), compressedIndex.GetBytes()}) {
        VoMemoryStream libraryBytes = MakeLibraryStream(index, ToBytes(kData));
        VoResourceLibrary inPlace;
        inPlace.LoadFromStream(libraryBytes);
        EXPECT_EQ(Read(inPlace, "two"), "second");
        VoResourceLibrary copy;
        // Loads from the same stream again without seeking, so the first load must have left the
        // position at the beginning of the library.
        copy.LoadFromFileStream(libraryBytes);
        // Only the copy may be used from here on, because the bytes of `inPlace` are gone.
        libraryBytes.Clear();
        const VoResourceLibrary moved = std::move(copy);
        // Also shows that the case of a name doesn't matter, because the index says "One".
        EXPECT_EQ(Read(moved, "ONE"), "first");
        EXPECT_EQ(Read(moved, "two"), "second");
        EXPECT_EQ(moved.FindResource("two").GetIndexElement().GetAttribute("id"), "two");
    }
}

TEST(ResourceLibrary, OpensAnIndependentStreamForEachReader) {
    const VoMemoryStream compressed = Compress("content");
    // `size` is the number of stored, compressed bytes, not the 7 characters of the content.
    const VoString index = "<i><resources><resource id=\"a\" offset=\"0\" compressed=\"1\" size=\"" +
                           VoString::FromInt64(compressed.GetBytes().size()) + "\"/></resources></i>";
    const std::string text = index.ToUTF8();
    VoMemoryStream libraryBytes = MakeLibraryStream(ToBytes(text), compressed.GetBytes());
    VoResourceLibrary library;
    library.LoadFromStream(libraryBytes);

    VoMemoryStream first = library.FindResource("a").Open();
    first.Seek(3);
    // Opening the resource again starts at its first byte and must not move `first`, which still
    // reads the character at offset 3 of "content".
    EXPECT_EQ(library.FindResource("a").Open().ReadNumber<char>(), 'c');
    EXPECT_EQ(first.ReadNumber<char>(), 't');
    ExpectError([&] { library.FindResource("b"); }, "Cannot find requested resource (b).");
}

TEST(ResourceLibrary, RejectsInvalidOffsetsAndStaysEmpty) {
    const char kCannotRead[] = "Could not read required data from stream.";
    // The valid resource comes first, so an error in the second one occurs when there is already
    // something to discard.
    const auto index = [](const char* attributes) {
        return std::string(
                   "<i><resources><resource id=\"good\" offset=\"0\" size=\"1\"/><resource id=\"a\" ") +
               attributes + "/></resources></i>";
    };
    // The data has 11 bytes, so the resource in the first three cases is valid and only the header
    // is wrong. In the third case, each size fits into 32 bits, but their sum doesn't. An offset
    // of -1 with size 2 ends at 1, which looks valid if only the end is checked. The two largest
    // numbers overflow when added.
    const struct {
        std::string index;
        std::uint32_t extraIndex;
        std::uint32_t extraData;
        const char* message;
        std::uint32_t code;
    } cases[] = {
        {index("offset=\"0\" size=\"11\""), 0, 1, kCannotRead, kVoBadData},
        {index("offset=\"0\" size=\"11\""), 12, 0, kCannotRead, kVoBadData},
        {index("offset=\"0\" size=\"11\""), 0xFFFFFF00, 0xFFFFFF00, kCannotRead, kVoBadData},
        {index("offset=\"0\" size=\"12\""), 0, 0, kCannotRead, kVoBadData},
        {index("offset=\"12\" size=\"0\""), 0, 0, kCannotRead, kVoBadData},
        {index("offset=\"-1\" size=\"2\""), 0, 0, kCannotRead, kVoBadData},
        {index("offset=\"1\" size=\"-1\""), 0, 0, kCannotRead, kVoBadData},
        {index("offset=\"9223372036854775807\" size=\"9223372036854775807\""), 0, 0, kCannotRead, kVoBadData},
        {index("offset=\"1\""), 0, 0, "Could not find required attribute (size).", kVoGeneralFailure},
        {"no document", 0, 0, "Text outside of any element.", kVoGeneralFailure},
    };
    VoMemoryStream good = MakeLibraryStream(ToBytes(kTwoResources), ToBytes(kData));
    for (const auto& test : cases) {
        VoMemoryStream libraryBytes =
            MakeLibraryStream(ToBytes(test.index), ToBytes(kData), test.extraIndex, test.extraData);
        VoResourceLibrary library;
        // Fills the library before each failing load. Otherwise `IsEmpty` would be true anyway and
        // prove nothing.
        library.LoadFromStream(good);
        SCOPED_TRACE(test.index);
        ExpectError([&] { library.LoadFromStream(libraryBytes); }, test.message, test.code);
        EXPECT_TRUE(library.IsEmpty());
        library.LoadFromStream(good);
        SCOPED_TRACE(test.index);
        ExpectError([&] { library.LoadFromFileStream(libraryBytes); }, test.message, test.code);
        EXPECT_TRUE(library.IsEmpty());
    }
    // Has no bytes at all, so reading the header already fails.
    VoMemoryStream cut;
    VoResourceLibrary library;
    ExpectError([&] { library.LoadFromStream(cut); }, kCannotRead, kVoBadData);
}
