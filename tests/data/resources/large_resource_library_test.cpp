/*
 * Builds library files in memory and opens them with `VoLargeResourceLibrary`. `MakeLibrary`
 * writes the entries first and then appends the index, which tells where each entry starts and how
 * long it is. In the flags, 1 compresses the entries, 2 compresses the index, and 4 selects BZIP2
 * instead of ZLib. The failure tests change the bytes, the index or the attributes, and expect an
 * error from `Open` or `OpenEntry`.
 */
#include "data/compression/compression_stream.h"
#include "data/resources/large_resource_library.h"
#include "host/demonstration/library_index.h"
#include "support/expect_error.h"
#include "support/stream_text.h"

namespace {

VoMemoryStream Compress(std::span<const std::byte> bytes, std::uint32_t flags) {
    VoMemoryStream compressed;
    // Generic, because the two compressors have different types. Each is a temporary that lives
    // until the call returns, so it has to be finished in here.
    const auto write = [&](auto&& compressor) {
        compressor.Write(bytes);
        compressor.Finish();
    };
    if (flags & 4)
        write(VoBZIPStream(compressed, VoCompressionMode::kCompress));
    else
        write(VoZLibStream(compressed, VoCompressionMode::kCompress));
    return compressed;
}

/// Returns a library with the two entries "first" and "second one", and with their index.
std::unique_ptr<VoMemoryStream> MakeLibrary(std::uint32_t flags) {
    auto file = std::make_unique<VoMemoryStream>();
    VoXMLItem index("sounds");
    for (const std::string_view content : {"first", "second one"}) {
        VoXMLItem& entry = index.AppendSubItem("sound");
        // Must be read before the entry is written, while the size is still the entry's offset.
        // Without compression, the entries start at 0 and 5.
        entry.SetInteger("filestart", file->GetSize());
        // The size before compression, even if the entry is stored compressed.
        entry.SetInteger("filesize", std::ssize(content));
        const auto bytes = ToBytes(content);
        file->Write(flags & 1 ? Compress(bytes, flags).GetBytes() : bytes);
    }
    VoMemoryStream text;
    index.Write(text);
    const VoMemoryStream compressed = flags & 2 ? Compress(text.GetBytes(), flags) : VoMemoryStream();
    // Always gets the plain index too. The compressed bytes are empty unless the flags ask for
    // them.
    VoWriteLibraryIndex(*file, text.GetBytes(), flags, compressed.GetBytes());
    return file;
}

const char kCannotRead[] = "Could not read required data from stream.";

} // namespace

TEST(LargeResourceLibrary, ReadsEntriesWithEveryCompression) {
    for (std::uint32_t flags = 0; flags < 8; ++flags) {
        VoLargeResourceLibrary library;
        library.Open(MakeLibrary(flags));
        const auto sounds = library.GetIndex().GetSubItems();
        ASSERT_EQ(sounds.size(), 2U);
        // Opens the second entry first, so `OpenEntry` can't rely on the position that an earlier
        // read has left.
        for (const auto& [sound, content] : {std::pair{1, "second one"}, std::pair{0, "first"}}) {
            const auto entry = library.OpenEntry(*sounds[sound]);
            // Larger than both entries, so a missing limit would show: reading "first" would
            // continue into "second one".
            std::string bytes(100, ' ');
            bytes.resize(entry->ReadUntilFull(std::as_writable_bytes(std::span(bytes))));
            EXPECT_EQ(bytes, content) << flags;
            EXPECT_TRUE(entry->IsEndOfStream());
        }
    }
}

TEST(LargeResourceLibrary, RejectsDamagedFiles) {
    // Overwrites one byte. Counting from the end reaches what `VoWriteLibraryIndex` wrote last,
    // however long the entries are.
    const auto openChanged = [](std::int64_t fromEnd, char value) {
        auto file = MakeLibrary(0);
        file->Seek(-fromEnd, VoSeekOrigin::kEnd);
        file->WriteNumber(value);
        VoLargeResourceLibrary().Open(std::move(file));
    };
    ExpectError([&] { openChanged(40, 'x'); }, "Resource library file is corrupt.");
    ExpectError([&] { openChanged(10, 0x20); }, "Invalid large resource library format.");
    ExpectError([&] { openChanged(11, 0x10); }, kCannotRead, kVoBadData);
    ExpectError([] { VoLargeResourceLibrary().Open(std::make_unique<VoMemoryStream>()); }, kCannotRead,
                kVoBadData);
    // Damaged entries aren't detected, because only the index has a checksum.
    openChanged(MakeLibrary(0)->GetSize(), 'x');
}

TEST(LargeResourceLibrary, DetectsThatItsFileWasReplaced) {
    auto file = MakeLibrary(0);
    // Stays valid after the move, because only the pointer changes its owner. It allows the test
    // to change the file behind the library's back.
    VoMemoryStream& disk = *file;
    VoLargeResourceLibrary library;
    library.Open(std::move(file));
    const VoXMLItem& entry = *library.GetIndex().GetSubItems()[0];
    EXPECT_NO_THROW(library.OpenEntry(entry));
    VoMemoryStream other = MakeStream("another");
    // Puts the new index behind the text, so that the replacement is a complete library of its
    // own.
    other.Seek(0, VoSeekOrigin::kEnd);
    VoWriteLibraryIndex(other, ToBytes("<sounds/>"), 0);
    disk = std::move(other);
    ExpectError([&] { library.OpenEntry(entry); }, "Resource library file has changed since it was opened.");
}

TEST(LargeResourceLibrary, RejectsSmallFilesWithAHugeIndex) {
    const auto open = [](const std::string& piece, int count) {
        std::string index = "<index>";
        for (int i = 0; i < count; ++i)
            index += piece;
        index += "</index>";
        auto file = std::make_unique<VoMemoryStream>();
        // The flags 6 stand for an index compressed with BZIP2, which makes these repetitive texts
        // tiny.
        VoWriteLibraryIndex(*file, ToBytes(index), 6, Compress(ToBytes(index), 6).GetBytes());
        VoLargeResourceLibrary library;
        library.Open(std::move(file));
        return library.GetIndex().GetSubItems().size();
    };
    const std::string entry = R"(<file channels="2" length="1" bps="24" filestart="0" filesize="6"/>)";
    // These entries have 67 characters each, about 3.3 MB in all, and are accepted. The 400,000
    // characters of `<a/>` below are refused although they are fewer, so the text's length alone
    // doesn't decide. The last case fails by its size of 8 MB.
    EXPECT_EQ(open(entry, 50'000), 50'000U);
    ExpectError([&] { open("<a/>", 100'000); }, "Invalid large resource library format.");
    ExpectError([&] { open(std::string(1 << 20, ' '), 8); },
                "The stream cannot be written, because its size is out of range.", kVoBadData);
}

TEST(LargeResourceLibrary, RejectsEntriesOutsideTheFile) {
    VoLargeResourceLibrary library;
    library.Open(MakeLibrary(0));
    // A start behind the end of the file is refused even for an entry without any bytes.
    for (const auto& [start, size] :
         {std::pair{"-1", "1"}, std::pair{"0", "-1"}, std::pair{"0", "99999"}, std::pair{"99999", "0"}}) {
        VoXMLItem entry;
        entry.SetAttribute("filestart", VoString::FromLiteral(start));
        entry.SetAttribute("filesize", VoString::FromLiteral(size));
        ExpectError([&] { library.OpenEntry(entry); }, kCannotRead, kVoBadData);
    }
}
