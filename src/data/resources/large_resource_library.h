#pragma once

#include "core/stream/stream.h"
#include "data/xml/item.h"

#include <array>
#include <memory>

/// A file of large binary entries, such as the sounds of an instrument. Entries are read only when they are
/// needed. The end of the file contains an index of the entries, which is an XML document. `Open` checks the
/// index for damage.
class VoLargeResourceLibrary {
public:
    void Open(const VoString& path);
    void Open(std::unique_ptr<VoStream> file);

    const VoXMLItem& GetIndex() const { return index_; }
    /// Opens an entry that is described by an element of the index, and returns its uncompressed bytes. All
    /// entries share the file, so only the most recently opened entry can be read. Throws if the file has
    /// been overwritten with another library since `Open` was called.
    std::unique_ptr<VoStream> OpenEntry(const VoXMLItem& element);

private:
    enum Flags : std::uint32_t { kCompressedEntries = 1, kCompressedIndex = 2, kUsesBZIP2 = 4 };

    using Digest = std::array<std::byte, 16>;

    static Digest ReadIndexDigest(VoStream& file);

    std::unique_ptr<VoStream> file_;
    Digest indexDigest_{}; ///< MD5 sum of the uncompressed index
    VoXMLItem index_;
    std::uint32_t flags_ = 0;
};
