#include "host/demonstration/library_index.h"

#include "core/stream/md5_stream.h"

void VoWriteLibraryIndex(VoStream& file, std::span<const std::byte> index, std::uint32_t flags,
                         std::span<const std::byte> packed) {
    const auto stored = packed.empty() ? index : packed;
    VoMD5Stream digest;
    digest.Write(index);
    file.Write(stored);
    file.Write(digest.Finish());
    file.WriteNumber<std::uint64_t>(stored.size());
    file.WriteNumber(flags);
}
