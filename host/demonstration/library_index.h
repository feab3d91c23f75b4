#pragma once

#include "core/stream/stream.h"

/// Ends a large library of resources: its index, the digest by which damage is noticed, and how everything is packed. A
/// packed index is digested as it was before.
void VoWriteLibraryIndex(VoStream& file, std::span<const std::byte> index, std::uint32_t flags = 0,
                         std::span<const std::byte> packed = {});
