#pragma once

#include "core/stream/stream.h"
#include "data/xml/item.h"

#include <array>
#include <memory>

/// A file of large binary entries, such as the sounds of an instrument. It ends with an index, a document
/// that is checked for damage; entries are read from the file when they are needed.
class VoLargeResourceLibrary {
public:
    void Open(const VoString& path);
    void Open(std::unique_ptr<VoStream> file);

    const VoXMLItem& GetIndex() const { return index_; }
    /// The unpacked bytes of an entry, which an element of the index describes. Entries share the file: only
    /// the one that was opened last can be read. Raises once somebody has written another library over the file.
    std::unique_ptr<VoStream> OpenEntry(const VoXMLItem& element);

private:
    enum Flags : std::uint32_t { kEntriesPacked = 1, kIndexPacked = 2, kPackedByBZIP2 = 4 };

    using Digest = std::array<std::byte, 16>;

    static Digest ReadDigest(VoStream& file);

    std::unique_ptr<VoStream> file_;
    Digest digest_{}; ///< of the index
    VoXMLItem index_;
    std::uint32_t flags_ = 0;
};
