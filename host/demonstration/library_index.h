#pragma once

#include "core/stream/stream.h"

/// Writes the end of a file for `VoLargeResourceLibrary`, such as a multisample: the index of its entries,
/// the MD5 sum and the size of the index, and the flags. `flags` describes how the entries and the index are
/// compressed.
///
/// If the index is compressed, `compressedIndex` is written instead of `index`. The MD5 sum always belongs to
/// the uncompressed index.
void VoWriteLibraryIndex(VoStream& file, std::span<const std::byte> index, std::uint32_t flags = 0,
                         std::span<const std::byte> compressedIndex = {});
