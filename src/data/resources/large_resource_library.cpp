/*
 * Reads libraries whose index lies at the end of the file, just before a 28-byte trailer. Opening
 * reads the trailer first, because it holds the size and the flags that are needed to find and
 * unpack the index. The file, the flags and the digest are stored only after the index has passed
 * its checks. Entries are then streamed from that file, at offsets that the index gives, so `Open`
 * must succeed before `OpenEntry` is called.
 */
#include "data/resources/large_resource_library.h"

#include "core/error/exception.h"
#include "core/stream/file_stream.h"
#include "core/stream/md5_stream.h"
#include "core/stream/memory_stream.h"
#include "core/stream/size_stream.h"
#include "data/compression/compression_stream.h"

#include <algorithm>

namespace {

/// The size of the data after the index: digest (16 bytes), size of the index (8), flags (4).
constexpr std::int64_t kTrailerSize = 28;
// 2 MiB, for the index as it is stored. The size comes from the file, so it is checked before
// memory is allocated for it.
constexpr std::uint64_t kMaxIndexSize = 0x200000;
// Limits far above the needs of real files, whose index may describe thousands of sounds. Without the limits,
// a small damaged file could fill the memory: a few compressed bytes can expand to any size, and an XML tag
// of four bytes takes hundreds of bytes in memory.
constexpr std::int64_t kMaxDecompressedIndexSize = 8 << 20;
constexpr std::ptrdiff_t kMaxTags = 100'000;

std::unique_ptr<VoStream> CreateDecompressor(VoStream& compressed, bool isBZIP2) {
    if (isBZIP2)
        return std::make_unique<VoBZIPStream>(compressed, VoCompressionMode::kDecompress);
    return std::make_unique<VoZLibStream>(compressed, VoCompressionMode::kDecompress);
}

} // namespace

void VoLargeResourceLibrary::Open(const VoString& path) {
    Open(std::make_unique<VoFileStream>(path, VoOpenMode::kRead));
}

// Leaves the position just after the digest, where `Open` goes on reading the size and the flags.
// In a file of 1000 bytes, the digest is at 972, the size at 988 and the flags at 996.
VoLargeResourceLibrary::Digest VoLargeResourceLibrary::ReadIndexDigest(VoStream& file) {
    const std::int64_t trailerOffset = file.GetSize() - kTrailerSize;
    if (trailerOffset < 0)
        VoThrowStreamReadError();
    file.Seek(trailerOffset);
    Digest digest;
    file.ReadExactly(digest);
    return digest;
}

void VoLargeResourceLibrary::Open(std::unique_ptr<VoStream> file) {
    const Digest digest = ReadIndexDigest(*file);
    const std::int64_t trailerOffset = file->GetSize() - kTrailerSize;
    const auto indexSize = file->ReadNumber<std::uint64_t>();
    const auto flags = file->ReadNumber<std::uint32_t>();
    if (indexSize > kMaxIndexSize)
        VoThrow("Invalid large resource library format.");
    // The cast keeps the value, since `ReadIndexDigest` has already thrown if the offset is
    // negative.
    if (indexSize > static_cast<std::uint64_t>(trailerOffset))
        VoThrowStreamReadError();

    file->Seek(trailerOffset - static_cast<std::int64_t>(indexSize));
    VoByteBuffer indexBytes(indexSize);
    file->ReadExactly(indexBytes);
    VoMemoryStream index(std::move(indexBytes));
    if (flags & kCompressedIndex) {
        VoMemoryStream decompressed;
        VoSizeStream limited(decompressed, kMaxDecompressedIndexSize, false);
        CreateDecompressor(index, flags & kUsesBZIP2)->CopyTo(limited);
        // Writing has left the position at the end, but the parser must start at the first byte.
        decompressed.Seek(0);
        index = std::move(decompressed);
    }

    // The digest is compared after decompression, so it also detects errors in the compressed
    // form.
    VoMD5Stream md5;
    md5.Write(index.GetBytes());
    if (md5.Finish() != digest)
        VoThrow(VoTranslate("Resource library file is corrupt."));
    // Each tag needs this character, so the count limits the tags before the parser allocates
    // memory for them.
    if (std::ranges::count(index.GetBytes(), std::byte{'<'}) > kMaxTags)
        VoThrow("Invalid large resource library format.");
    index_.LoadFromStream(index);
    file_ = std::move(file);
    flags_ = flags;
    indexDigest_ = digest;
}

std::unique_ptr<VoStream> VoLargeResourceLibrary::OpenEntry(const VoXMLItem& element) {
    const std::int64_t start = element.GetRequiredAttribute("filestart").ToInteger64();
    const std::int64_t size = element.GetRequiredAttribute("filesize").ToInteger64();
    // This check moves the position of the shared file, so it must come before the seek to the
    // entry.
    if (ReadIndexDigest(*file_) != indexDigest_)
        VoThrow(VoTranslate("Resource library file has changed since it was opened."));
    const bool isCompressed = (flags_ & kCompressedEntries) != 0;
    const std::int64_t end = file_->GetSize();
    // Subtracting avoids the overflow that `start + size` could cause. The size is that of the
    // uncompressed bytes, so a compressed entry may exceed the rest of the file: 500 bytes at 900
    // of 1000 are valid only if compressed.
    if (start < 0 || start > end || size < 0 || (size > end - start && !isCompressed))
        VoThrowStreamReadError();
    file_->Seek(start);
    if (isCompressed)
        return std::make_unique<VoSizeStream>(CreateDecompressor(*file_, flags_ & kUsesBZIP2), size, true);
    return std::make_unique<VoSizeStream>(*file_, size, true);
}
