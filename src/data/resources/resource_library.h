#pragma once

#include "core/stream/memory_stream.h"
#include "data/xml/item.h"

#include <memory>
#include <span>
#include <vector>

/// A resource of a `VoResourceLibrary`, such as an icon.
class VoResource {
public:
    /// `element` contains the name of the resource, and its offset and size in `data`. Both arguments must
    /// outlive the resource.
    VoResource(const VoXMLItem& element, std::span<const std::byte> data);

    const VoString& GetName() const { return name_; }
    /// Returns the element that describes the resource in the library's index.
    const VoXMLItem& GetIndexElement() const { return *element_; }
    /// Returns a new stream of the uncompressed bytes. The library must outlive the stream.
    VoMemoryStream Open() const;

private:
    const VoXMLItem* element_;
    VoString name_;
    std::span<const std::byte> bytes_; ///< a part of the library's data
    bool isCompressed_;
};

/// A library of small binary resources that are found by name, such as icons. It consists of:
/// - three 32-bit numbers: 0, the size of the index and the size of the data
/// - the index, which is an XML document
/// - the data
class VoResourceLibrary {
public:
    VoResourceLibrary() = default;
    VoResourceLibrary(VoResourceLibrary&&) = default;
    VoResourceLibrary& operator=(VoResourceLibrary&&) = default;

    /// Loads the library that begins at the stream's position. The bytes aren't copied, so they must outlive
    /// the library. If loading fails, the library is empty.
    void LoadFromStream(VoMemoryStream& stream);
    /// Loads the library from any stream and copies its bytes. If loading fails, the library is empty.
    void LoadFromFileStream(VoStream& stream);
    void LoadFromFile(const VoString& path);
    void Clear();

    bool IsEmpty() const { return resources_.empty(); }
    const VoXMLItem& GetIndex() const { return *index_; }
    /// Finds a resource by name, without regard to case and accents. Throws "Cannot find requested resource
    /// ({0})." if it is missing.
    const VoResource& FindResource(const VoString& name) const;

private:
    void ReadLibrary(std::span<const std::byte> bytes);

    std::unique_ptr<VoXMLItem> index_ = std::make_unique<VoXMLItem>();
    std::vector<VoResource> resources_;
    VoByteBuffer ownedBytes_; ///< empty if the bytes belong to the caller
};
