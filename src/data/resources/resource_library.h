#pragma once

#include "core/stream/memory_stream.h"
#include "data/xml/item.h"

#include <memory>
#include <span>
#include <vector>

/// A named piece of a resource library.
class VoResource {
public:
    /// The element of the index that describes it outlives the resource.
    VoResource(const VoXMLItem& element, std::span<const std::byte> data);

    const VoString& GetName() const { return name_; }
    /// What the library's index says of it.
    const VoXMLItem& GetElement() const { return *element_; }
    /// A stream of the caller's own over the unpacked bytes. The library must outlive it.
    VoMemoryStream Open() const;

private:
    const VoXMLItem* element_;
    VoString name_;
    std::span<const std::byte> bytes_; ///< in the library's data
    bool isPacked_;
};

/// Small binary resources by name, such as icons, held in memory as one image: three 32-bit numbers (0, the
/// length of the index, the length of the data), the index, which is a document, and the data.
class VoResourceLibrary {
public:
    VoResourceLibrary() = default;
    VoResourceLibrary(VoResourceLibrary&&) = default;
    VoResourceLibrary& operator=(VoResourceLibrary&&) = default;

    /// Reads the image that begins at the stream's position, in place: its bytes must outlive the library. A
    /// load that fails leaves the library empty.
    void LoadFromStream(VoMemoryStream& stream);
    /// Copies the image from any stream.
    void LoadFromFileStream(VoStream& stream);
    void LoadFromFile(const VoString& path);
    void Clear();

    bool IsEmpty() const { return resources_.empty(); }
    const VoXMLItem& GetIndex() const { return *index_; }
    /// Names match as all names do. Raises "Cannot find requested resource ({0}).".
    const VoResource& FindResource(const VoString& name) const;

private:
    void Read(std::span<const std::byte> image);

    std::unique_ptr<VoXMLItem> index_ = std::make_unique<VoXMLItem>();
    std::vector<VoResource> resources_;
    VoByteBuffer image_; ///< empty when the image is somebody else's
};
