#include "core/error/exception.h"
#include "data/resources/large_resource_library.h"
#include "data/resources/resource_library.h"
#include "host/demonstration/library_index.h"
#include "tests/support/stream_text.h"

namespace {

void ReadToEnd(VoStream& stream) {
    std::byte piece[4096];
    for (int pieces = 0; pieces < 1000 && stream.Read(piece) > 0; ++pieces) {
    }
}

void TestSmallLibrary(std::span<const std::byte> index, std::span<const std::byte> data) {
    VoMemoryStream libraryBytes;
    libraryBytes.WriteNumber(std::uint32_t{0});
    libraryBytes.WriteNumber(static_cast<std::uint32_t>(index.size()));
    libraryBytes.WriteNumber(static_cast<std::uint32_t>(data.size()));
    libraryBytes.Write(index);
    libraryBytes.Write(data);
    libraryBytes.Seek(0);
    VoResourceLibrary library;
    library.LoadFromFileStream(libraryBytes);
    VoMemoryStream content = library.FindResource("a").Open();
    ReadToEnd(content);
}

void TestLargeLibrary(std::span<const std::byte> index, std::span<const std::byte> data,
                      std::uint32_t flags) {
    auto file = std::make_unique<VoMemoryStream>();
    file->Write(data);
    VoWriteLibraryIndex(*file, index, flags);
    VoLargeResourceLibrary library;
    library.Open(std::move(file));
    ReadToEnd(*library.OpenEntry(library.GetIndex()));
}

} // namespace

/// The first byte selects the flags, and the second byte the part of the remaining input that becomes the
/// index. The whole input is also read directly as a library of each kind.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const auto attempt = [](auto action) {
        try {
            action();
        } catch (const VoException&) {
        }
    };
    const std::string whole(reinterpret_cast<const char*>(data), size);
    attempt([&] {
        VoMemoryStream libraryBytes = MakeStream(whole);
        VoResourceLibrary().LoadFromStream(libraryBytes);
    });
    attempt([&] { VoLargeResourceLibrary().Open(std::make_unique<VoMemoryStream>(MakeStream(whole))); });
    if (size < 2)
        return 0;
    const auto rest = ToBytes(whole).subspan(2);
    const std::size_t indexSize = rest.size() * data[1] / 255;
    attempt([&] { TestSmallLibrary(rest.first(indexSize), rest.subspan(indexSize)); });
    // `& 5` clears the flag for a compressed index. Its digest would be wrong here, because the library
    // expects the digest of the uncompressed index.
    attempt([&] { TestLargeLibrary(rest.first(indexSize), rest.subspan(indexSize), data[0] & 5); });
    return 0;
}
