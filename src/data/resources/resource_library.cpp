#include "data/resources/resource_library.h"

#include "core/stream/file_stream.h"
#include "core/stream/size_stream.h"
#include "core/text/formatter.h"
#include "data/compression/compression_stream.h"
#include "data/xml/item.h"

#include <algorithm>

namespace {

constexpr std::int64_t kHeaderSize = 12;

struct Lengths {
    std::uint32_t index;
    std::uint32_t data;
};

Lengths ReadHeader(VoStream& image) {
    image.ReadNumber<std::uint32_t>();
    const auto index = image.ReadNumber<std::uint32_t>();
    return {index, image.ReadNumber<std::uint32_t>()};
}

VoMemoryStream View(std::span<const std::byte> bytes) {
    VoMemoryStream stream;
    stream.AttachExternal(bytes);
    return stream;
}

std::span<const std::byte> GetPart(std::span<const std::byte> bytes, std::int64_t offset, std::int64_t size) {
    const auto length = std::ssize(bytes);
    if (offset < 0 || offset > length || size < 0 || size > length - offset)
        VoThrowStreamReadError();
    return bytes.subspan(static_cast<std::size_t>(offset), static_cast<std::size_t>(size));
}

} // namespace

VoResource::VoResource(const VoXMLItem& element, std::span<const std::byte> data)
    : element_(&element), name_(element.GetRequiredAttribute("id")),
      bytes_(GetPart(data, element.GetRequiredAttribute("offset").ToInteger64(),
                     element.GetRequiredAttribute("size").ToInteger64())),
      isPacked_((element.GetInteger("compressed", 0) & 0xFF) != 0) {}

VoMemoryStream VoResource::Open() const {
    VoMemoryStream stored = View(bytes_);
    if (!isPacked_)
        return stored;
    VoMemoryStream unpacked;
    VoZLibStream(stored, VoPacking::kUnpack).CopyTo(unpacked);
    unpacked.Seek(0);
    return unpacked;
}

void VoResourceLibrary::Clear() {
    *this = {};
}

void VoResourceLibrary::Read(std::span<const std::byte> image) {
    VoMemoryStream header = View(image);
    const Lengths lengths = ReadHeader(header);
    VoMemoryStream indexText = View(GetPart(image, kHeaderSize, lengths.index));
    const auto data = GetPart(image, kHeaderSize + lengths.index, lengths.data);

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
    Read(stream.GetBytes().subspan(static_cast<std::size_t>(stream.GetPosition())));
}

void VoResourceLibrary::LoadFromFileStream(VoStream& stream) {
    Clear();
    // The lengths may promise more than there is, so that memory grows only with what really comes.
    VoMemoryStream image;
    VoSizeStream(stream, kHeaderSize, false).CopyTo(image);
    image.Seek(0);
    const Lengths lengths = ReadHeader(image);
    VoSizeStream(stream, std::int64_t{lengths.index} + lengths.data, false).CopyTo(image);
    VoByteBuffer block = image.GetBlock();
    Read(block);
    image_ = std::move(block);
}

void VoResourceLibrary::LoadFromFile(const VoString& path) {
    VoFileStream file(path, VoOpenMode::kRead);
    LoadFromFileStream(file);
}

const VoResource& VoResourceLibrary::FindResource(const VoString& name) const {
    const auto found = std::find_if(resources_.begin(), resources_.end(), [&](const VoResource& resource) {
        return VoSameName(resource.GetName(), name);
    });
    if (found == resources_.end())
        VoThrow(VoFormat(VoTranslate("Cannot find requested resource ({0})."), name));
    return *found;
}
