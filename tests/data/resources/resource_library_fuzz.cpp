#include "core/error/exception.h"
#include "data/resources/large_resource_library.h"
#include "data/resources/resource_library.h"
#include "host/demonstration/library_index.h"
#include "tests/support/stream_text.h"

namespace {

void ReadAll(VoStream& stream) {
    std::byte piece[4096];
    for (int pieces = 0; pieces < 1000 && stream.Read(piece) > 0; ++pieces) {
    }
}

void TrySmall(std::span<const std::byte> index, std::span<const std::byte> data) {
    VoMemoryStream image;
    image.WriteNumber(std::uint32_t{0});
    image.WriteNumber(static_cast<std::uint32_t>(index.size()));
    image.WriteNumber(static_cast<std::uint32_t>(data.size()));
    image.Write(index);
    image.Write(data);
    image.Seek(0);
    VoResourceLibrary library;
    library.LoadFromFileStream(image);
    VoMemoryStream content = library.FindResource("a").Open();
    ReadAll(content);
}

void TryLarge(std::span<const std::byte> index, std::span<const std::byte> data, std::uint32_t flags) {
    auto file = std::make_unique<VoMemoryStream>();
    file->Write(data);
    VoWriteLibraryIndex(*file, index, flags);
    VoLargeResourceLibrary library;
    library.Open(std::move(file));
    ReadAll(*library.OpenEntry(library.GetIndex()));
}

} // namespace

/// The first byte chooses the flags, the second one how much of the rest is the index. As they come, the
/// bytes are also tried as a whole image and a whole file.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const auto attempt = [](auto action) {
        try {
            action();
        } catch (const VoException&) {
        }
    };
    const std::string whole(reinterpret_cast<const char*>(data), size);
    attempt([&] {
        VoMemoryStream image = StreamOf(whole);
        VoResourceLibrary().LoadFromStream(image);
    });
    attempt([&] { VoLargeResourceLibrary().Open(std::make_unique<VoMemoryStream>(StreamOf(whole))); });
    if (size < 2)
        return 0;
    const auto rest = BytesOf(whole).subspan(2);
    const std::size_t indexSize = rest.size() * data[1] / 255;
    attempt([&] { TrySmall(rest.first(indexSize), rest.subspan(indexSize)); });
    // An index that is packed can't pass the check here, as its digest is that of the unpacked one.
    attempt([&] { TryLarge(rest.first(indexSize), rest.subspan(indexSize), data[0] & 5); });
    return 0;
}
