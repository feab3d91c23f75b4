/*
 * Appends an index and then 28 bytes of fixed layout, 16 for the MD5 sum, 8 for the size and 4 for
 * the flags, from which a reader can locate the index.
 */
#include "host/demonstration/library_index.h"

#include "core/stream/md5_stream.h"

void VoWriteLibraryIndex(VoStream& file, std::span<const std::byte> index, std::uint32_t flags,
                         std::span<const std::byte> compressedIndex) {
    const auto storedIndex = compressedIndex.empty() ? index : compressedIndex;
    VoMD5Stream digest;
    digest.Write(index);
    file.Write(storedIndex);
    file.Write(digest.Finish());
    file.WriteNumber<std::uint64_t>(storedIndex.size());
    file.WriteNumber(flags);
}
