#include "data/resources/large_resource_library.h"

#include "core/error/exception.h"
#include "core/stream/file_stream.h"
#include "core/stream/md5_stream.h"
#include "core/stream/memory_stream.h"
#include "core/stream/size_stream.h"
#include "data/compression/compression_stream.h"

#include <algorithm>

namespace {

/// Digest, length of the index, flags.
constexpr std::int64_t kTrailerSize = 28;
constexpr std::uint64_t kLargestIndex = 0x200000;
// Far beyond thousands of records with 16 tracks each. A few packed bytes could unpack to any size, and a tag of
// four bytes takes hundreds in memory.
constexpr std::int64_t kLargestUnpackedIndex = 8 << 20;
constexpr std::ptrdiff_t kMostTags = 100'000;

std::unique_ptr<VoStream> MakeUnpacker(VoStream& packed, bool isBZIP2) {
    if (isBZIP2)
        return std::make_unique<VoBZIPStream>(packed, VoPacking::kUnpack);
    return std::make_unique<VoZLibStream>(packed, VoPacking::kUnpack);
}

} // namespace

void VoLargeResourceLibrary::Open(const VoString& path) {
    Open(std::make_unique<VoFileStream>(path, VoOpenMode::kRead));
}

VoLargeResourceLibrary::Digest VoLargeResourceLibrary::ReadDigest(VoStream& file) {
    const std::int64_t trailer = file.GetSize() - kTrailerSize;
    if (trailer < 0)
        VoThrowStreamReadError();
    file.Seek(trailer);
    Digest digest;
    file.ReadExactly(digest);
    return digest;
}

void VoLargeResourceLibrary::Open(std::unique_ptr<VoStream> file) {
    const Digest digest = ReadDigest(*file);
    const std::int64_t trailer = file->GetSize() - kTrailerSize;
    const auto indexSize = file->ReadNumber<std::uint64_t>();
    const auto flags = file->ReadNumber<std::uint32_t>();
    if (indexSize > kLargestIndex)
        VoThrow("Invalid large resource library format.");
    if (indexSize > static_cast<std::uint64_t>(trailer))
        VoThrowStreamReadError();

    file->Seek(trailer - static_cast<std::int64_t>(indexSize));
    VoByteBuffer block(indexSize);
    file->ReadExactly(block);
    VoMemoryStream index(std::move(block));
    if (flags & kIndexPacked) {
        VoMemoryStream unpacked;
        VoSizeStream limited(unpacked, kLargestUnpackedIndex, false);
        MakeUnpacker(index, flags & kPackedByBZIP2)->CopyTo(limited);
        unpacked.Seek(0);
        index = std::move(unpacked);
    }

    VoMD5Stream check;
    check.Write(index.GetBytes());
    if (check.Finish() != digest)
        VoThrow(VoTranslate("Resource library file is corrupt."));
    if (std::ranges::count(index.GetBytes(), std::byte{'<'}) > kMostTags)
        VoThrow("Invalid large resource library format.");
    index_.LoadFromStream(index);
    file_ = std::move(file);
    flags_ = flags;
    digest_ = digest;
}

std::unique_ptr<VoStream> VoLargeResourceLibrary::OpenEntry(const VoXMLItem& element) {
    const std::int64_t start = element.GetRequiredAttribute("filestart").ToInteger64();
    const std::int64_t size = element.GetRequiredAttribute("filesize").ToInteger64();
    if (ReadDigest(*file_) != digest_)
        VoThrow(VoTranslate("Resource library file has changed since it was opened."));
    const bool isPacked = (flags_ & kEntriesPacked) != 0;
    const std::int64_t end = file_->GetSize();
    if (start < 0 || start > end || size < 0 || (size > end - start && !isPacked))
        VoThrowStreamReadError();
    file_->Seek(start);
    if (isPacked)
        return std::make_unique<VoSizeStream>(MakeUnpacker(*file_, flags_ & kPackedByBZIP2), size, true);
    return std::make_unique<VoSizeStream>(*file_, size, true);
}
