#include "data/compression/compression_stream.h"
#include "data/resources/resource_library.h"
#include "support/expect_error.h"
#include "support/stream_text.h"

namespace {

const char kData[] = "firstsecond";
const char kTwoResources[] = "<index><resources>"
                             "<resourceA id=\"One\" offset=\"0\" size=\"5\"/>"
                             "<other/>"
                             "<resourceB id=\"two\" offset=\"5\" size=\"6\" compressed=\"256\"/>"
                             "</resources></index>";

VoMemoryStream Pack(const VoString& text) {
    VoMemoryStream packed;
    VoZLibStream packer(packed, VoPacking::kPack);
    packer.WriteString(text);
    packer.Finish();
    return packed;
}

/// An image behind some other bytes, positioned at its beginning.
VoMemoryStream MakeImage(std::span<const std::byte> index, std::span<const std::byte> data,
                         std::uint32_t extraIndex = 0, std::uint32_t extraData = 0) {
    VoMemoryStream image;
    image.WriteString("before");
    image.WriteNumber(std::uint32_t{0});
    image.WriteNumber(static_cast<std::uint32_t>(index.size()) + extraIndex);
    image.WriteNumber(static_cast<std::uint32_t>(data.size()) + extraData);
    image.Write(index);
    image.Write(data);
    image.Seek(6);
    return image;
}

std::string Read(const VoResourceLibrary& library, const VoString& name) {
    return ContentOf(library.FindResource(name).Open());
}

} // namespace

TEST(ResourceLibrary, FindsResourcesInPlaceAndInACopy) {
    const VoMemoryStream packedIndex = Pack(kTwoResources);
    for (const auto index : {BytesOf(kTwoResources), packedIndex.GetBytes()}) {
        VoMemoryStream image = MakeImage(index, BytesOf(kData));
        VoResourceLibrary inPlace;
        inPlace.LoadFromStream(image);
        VoResourceLibrary copy;
        copy.LoadFromFileStream(image);
        image.Clear();
        const VoResourceLibrary moved = std::move(copy);
        EXPECT_EQ(Read(moved, "ONE"), "first");
        EXPECT_EQ(Read(moved, "two"), "second");
        EXPECT_EQ(moved.FindResource("two").GetElement().GetAttribute("id"), "two");
    }
}

TEST(ResourceLibrary, OpensAResourceForEveryReaderAnew) {
    const VoMemoryStream packed = Pack("content");
    const VoString index = "<i><resources><resource id=\"a\" offset=\"0\" compressed=\"1\" size=\"" +
                           VoString::FromInt64(packed.GetBytes().size()) + "\"/></resources></i>";
    const std::string text = index.ToUTF8();
    VoMemoryStream image = MakeImage(BytesOf(text), packed.GetBytes());
    VoResourceLibrary library;
    library.LoadFromStream(image);

    VoMemoryStream first = library.FindResource("a").Open();
    first.Seek(3);
    EXPECT_EQ(library.FindResource("a").Open().ReadNumber<char>(), 'c');
    EXPECT_EQ(first.ReadNumber<char>(), 't');
    ExpectError([&] { library.FindResource("b"); }, "Cannot find requested resource (b).");
}

TEST(ResourceLibrary, RefusesWhatReachesOutsideTheImageAndStaysEmpty) {
    const char kCannotRead[] = "Could not read required data from stream.";
    const auto index = [](const char* attributes) {
        return std::string(
                   "<i><resources><resource id=\"good\" offset=\"0\" size=\"1\"/><resource id=\"a\" ") +
               attributes + "/></resources></i>";
    };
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
    VoMemoryStream good = MakeImage(BytesOf(kTwoResources), BytesOf(kData));
    for (const auto& test : cases) {
        VoMemoryStream image =
            MakeImage(BytesOf(test.index), BytesOf(kData), test.extraIndex, test.extraData);
        VoResourceLibrary library;
        library.LoadFromStream(good);
        SCOPED_TRACE(test.index);
        ExpectError([&] { library.LoadFromStream(image); }, test.message, test.code);
        EXPECT_TRUE(library.IsEmpty());
        library.LoadFromStream(good);
        SCOPED_TRACE(test.index);
        ExpectError([&] { library.LoadFromFileStream(image); }, test.message, test.code);
        EXPECT_TRUE(library.IsEmpty());
    }
    VoMemoryStream cut;
    VoResourceLibrary library;
    ExpectError([&] { library.LoadFromStream(cut); }, kCannotRead, kVoBadData);
}
