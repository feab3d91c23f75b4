/*
 * Turns one block of bytes into a list of named resources. The header gives the sizes of the two
 * sections that follow it, and each matching element of the index becomes a resource that views a
 * part of the data section. Both ways of loading clear the library and then build the new content
 * in local variables, so an exception leaves it empty. Resources point into the index and the
 * bytes, which must therefore stay in place as long as the resources are used.
 */
#include "data/resources/resource_library.h"

#include "core/stream/file_stream.h"
#include "core/stream/size_stream.h"
#include "core/text/formatter.h"
#include "data/compression/compression_stream.h"
#include "data/xml/item.h"

#include <algorithm>

namespace {

constexpr std::int64_t kHeaderSize = 12;

struct SectionSizes {
    std::uint32_t index;
    std::uint32_t data;
};

// The first number is read only to reach the sizes, and its value isn't checked.
SectionSizes ReadHeader(VoStream& stream) {
    stream.ReadNumber<std::uint32_t>();
    const auto index = stream.ReadNumber<std::uint32_t>();
    return {index, stream.ReadNumber<std::uint32_t>()};
}

VoMemoryStream CreateStreamView(std::span<const std::byte> bytes) {
    VoMemoryStream stream;
    stream.AttachExternal(bytes);
    return stream;
}

// Comparing with `length - offset` avoids an overflow. Of 100 bytes, offset 90 with size 20
// throws, while offset 100 with size 0 gives an empty span.
std::span<const std::byte> GetCheckedSubspan(std::span<const std::byte> bytes, std::int64_t offset,
                                             std::int64_t size) {
    const auto length = std::ssize(bytes);
    if (offset < 0 || offset > length || size < 0 || size > length - offset)
        VoThrowStreamReadError();
    return bytes.subspan(static_cast<std::size_t>(offset), static_cast<std::size_t>(size));
}

} // namespace

// The range is checked here, so a bad offset fails when the library is loaded and not when the
// resource is opened. Only the low byte of `compressed` counts: 256 means uncompressed, 257
// compressed.
VoResource::VoResource(const VoXMLItem& element, std::span<const std::byte> data)
    : element_(&element), name_(element.GetRequiredAttribute("id")),
      bytes_(GetCheckedSubspan(data, element.GetRequiredAttribute("offset").ToInteger64(),
                               element.GetRequiredAttribute("size").ToInteger64())),
      isCompressed_((element.GetInteger("compressed", 0) & 0xFF) != 0) {}

VoMemoryStream VoResource::Open() const {
    VoMemoryStream stored = CreateStreamView(bytes_);
    if (!isCompressed_)
        return stored;
    VoMemoryStream decompressed;
    VoZLibStream(stored, VoCompressionMode::kDecompress).CopyTo(decompressed);
    decompressed.Seek(0);
    return decompressed;
}

// Assigning a new library gives `index_` an empty item instead of null, which `GetIndex` relies
// on.
void VoResourceLibrary::Clear() {
    *this = {};
}

void VoResourceLibrary::ReadLibrary(std::span<const std::byte> bytes) {
    VoMemoryStream header = CreateStreamView(bytes);
    const SectionSizes sizes = ReadHeader(header);
    VoMemoryStream indexText = CreateStreamView(GetCheckedSubspan(bytes, kHeaderSize, sizes.index));
    // The sum has 64 bits, so it can't wrap. With an index of 300 bytes, the data starts at 312.
    const auto data = GetCheckedSubspan(bytes, kHeaderSize + sizes.index, sizes.data);

    // The item is on the heap, so the resources' pointers to its elements survive the move into
    // `index_`.
    auto index = std::make_unique<VoXMLItem>();
    index->LoadFromPackedStream(indexText);
    std::vector<VoResource> resources;
    for (const VoXMLItem* item : index->GetOrCreateSubItem("resources").GetSubItems())
        if (item->GetName().StartsWithName("resource"))
            resources.emplace_back(*item, data);
    index_ = std::move(index);
    resources_ = std::move(resources);
}

void VoResourceLibrary::LoadFromStream(VoMemoryStream& stream) {
    Clear();
    ReadLibrary(stream.GetBytes().subspan(static_cast<std::size_t>(stream.GetPosition())));
}

void VoResourceLibrary::LoadFromFileStream(VoStream& stream) {
    Clear();
    // The sizes in a damaged header may be far too large. `CopyTo` needs memory only for bytes that really
    // exist.
    VoMemoryStream buffer;
    VoSizeStream(stream, kHeaderSize, false).CopyTo(buffer);
    // `ReadHeader` then reads exactly the 12 bytes in the buffer, which puts the position back at
    // the end, so the next copy appends the sections to the header.
    buffer.Seek(0);
    const SectionSizes sizes = ReadHeader(buffer);
    VoSizeStream(stream, std::int64_t{sizes.index} + sizes.data, false).CopyTo(buffer);
    VoByteBuffer bytes = buffer.GetBlock();
    // The resources already view `bytes`, so the buffer must be moved and not copied afterwards.
    ReadLibrary(bytes);
    ownedBytes_ = std::move(bytes);
}

void VoResourceLibrary::LoadFromFile(const VoString& path) {
    VoFileStream file(path, VoOpenMode::kRead);
    LoadFromFileStream(file);
}

// If several resources match, the first one in the index is returned. The reference is valid until
// the library is cleared or loaded again.
const VoResource& VoResourceLibrary::FindResource(const VoString& name) const {
    const auto found = std::find_if(resources_.begin(), resources_.end(), [&](const VoResource& resource) {
        return VoNamesMatch(resource.GetName(), name);
    });
    if (found == resources_.end())
        VoThrow(VoFormat(VoTranslate("Cannot find requested resource ({0})."), name));
    return *found;
}
