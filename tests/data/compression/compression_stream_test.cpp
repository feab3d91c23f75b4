/*
 * Runs the same tests for the ZLib and BZIP2 streams, and adds two tests for how one format treats
 * its buffer or both treat their levels. Most tests make reproducible bytes with `MakeNoise`,
 * compress them into a memory stream, and read them back through a decompressor. A compressor must
 * be finished before its output is complete and before it can be closed without an error. A
 * decompressor reads its source from the current position, so the source has to be rewound first.
 */
#include "core/stream/size_stream.h"
#include "data/compression/compression_stream.h"
#include "support/expect_error.h"
#include "support/stream_text.h"

#include <algorithm>
#include <random>

namespace {

using Bytes = std::vector<std::byte>;

// The same seed gives the same bytes in every run, because the standard defines the output of
// `std::mt19937`. The cast keeps the lowest 8 bits of each number.
Bytes MakeNoise(std::size_t size, unsigned seed = 1) {
    std::mt19937 random(seed);
    Bytes bytes(size);
    std::generate(bytes.begin(), bytes.end(), [&] { return static_cast<std::byte>(random()); });
    return bytes;
}

// `Finish` writes what the compressor still holds, so it must come before the result is used. The
// returned stream is at its beginning, ready for a decompressor.
template <class Stream>
VoMemoryStream Compress(std::span<const std::byte> bytes, int level = 100) {
    VoMemoryStream compressed;
    Stream compressor(compressed, VoCompressionMode::kCompress, level);
    compressor.Write(bytes);
    compressor.Finish();
    compressed.Seek(0);
    return compressed;
}

const char kInvalidContent[] = "Source compressed stream has invalid content.";
const char kNotOpen[] = "Compression stream is not initialized.";

template <class Stream>
class CompressionStream : public testing::Test {};
struct Names {
    template <class Stream>
    static std::string GetName(int) {
        return std::is_same_v<Stream, VoZLibStream> ? "ZLib" : "BZIP2";
    }
};
using Streams = testing::Types<VoZLibStream, VoBZIPStream>;
TYPED_TEST_SUITE(CompressionStream, Streams, Names);

} // namespace

TYPED_TEST(CompressionStream, RestoresCompressedData) {
    for (const std::size_t size : {0, 1, 4096, 10'000, 2'000'000}) {
        const Bytes bytes = MakeNoise(size);
        VoMemoryStream compressed = Compress<TypeParam>(bytes);
        compressed.Seek(0, VoSeekOrigin::kEnd);
        // The source doesn't end with the compressed data. The decompressor has to recognize the
        // end by itself and must not return these bytes or fail because of them.
        compressed.WriteString("what follows");
        compressed.Seek(0);

        TypeParam decompressor(compressed, VoCompressionMode::kDecompress);
        // The 100 additional bytes let `Read` run into the end, so that its result proves the
        // size.
        Bytes result(size + 100);
        EXPECT_EQ(decompressor.Read(result), size);
        result.resize(size);
        EXPECT_EQ(result, bytes);
        EXPECT_EQ(decompressor.GetPosition(), static_cast<std::int64_t>(size));
        EXPECT_TRUE(decompressor.IsEndOfStream());
        EXPECT_EQ(decompressor.Read(result), 0U);
    }
}

TYPED_TEST(CompressionStream, CompressesSmallWrites) {
    const Bytes bytes = MakeNoise(5000);
    VoMemoryStream compressed;
    TypeParam compressor(compressed, VoCompressionMode::kCompress);
    for (const std::byte byte : bytes) {
        compressor.Write({&byte, 1});
        // An empty write must neither fail nor end the data. The position counts only the 5000
        // real bytes.
        compressor.Write({});
    }
    EXPECT_EQ(compressor.GetPosition(), 5000);
    compressor.Finish();
    compressor.Close();
    compressed.Seek(0);
    Bytes result(bytes.size());
    TypeParam(compressed, VoCompressionMode::kDecompress).ReadExactly(result);
    EXPECT_EQ(result, bytes);
}

TYPED_TEST(CompressionStream, IsAtItsEndOnlyAfterTheLastByte) {
    // 10,000 zeros shrink to so few bytes that the source can be used up long before all output is
    // delivered. The end must therefore depend on the output, not on the source.
    VoMemoryStream compressed = Compress<TypeParam>(Bytes(10'000));
    TypeParam decompressor(compressed, VoCompressionMode::kDecompress);
    std::size_t size = 0;
    std::byte piece[100];
    while (!decompressor.IsEndOfStream())
        size += decompressor.Read(piece);
    EXPECT_EQ(size, 10'000U);
}

TYPED_TEST(CompressionStream, SeeksForwardByReading) {
    Bytes bytes = MakeNoise(3000);
    VoMemoryStream compressed = Compress<TypeParam>(bytes);
    TypeParam decompressor(compressed, VoCompressionMode::kDecompress);
    // Skips 2000 bytes by decompressing them, so the next byte is `bytes[2000]`. Going back would
    // mean starting again, which the stream refuses.
    decompressor.Seek(2000);
    EXPECT_EQ(decompressor.template ReadNumber<std::uint8_t>(), static_cast<std::uint8_t>(bytes[2000]));
    ExpectError([&] { decompressor.Seek(0); }, "Service \"backward seek in a stream\" is not implemented.",
                kVoNotImplemented);
    VoSizeStream window(decompressor, 100, true);
    window.Seek(10);
    EXPECT_THROW(window.Seek(0), VoException);
    EXPECT_EQ(window.GetPosition(), 10) << "where it still is";
}

TYPED_TEST(CompressionStream, RejectsDamagedAndTruncatedData) {
    const Bytes bytes = MakeNoise(3000);
    VoMemoryStream compressed = Compress<TypeParam>(bytes);
    const auto all = compressed.GetBytes();
    // One byte more than the content has, so `Read` must look for the end of the data. Otherwise
    // it could return before it notices that only the last compressed byte is missing.
    Bytes result(bytes.size() + 1);
    for (const std::size_t size : {std::size_t{0}, std::size_t{1}, all.size() / 2, all.size() - 1}) {
        VoMemoryStream cut;
        cut.AttachExternal(all.first(size));
        TypeParam decompressor(cut, VoCompressionMode::kDecompress);
        ExpectError([&] { decompressor.Read(result); }, kInvalidContent, kVoBadData);
    }
    VoMemoryStream text = MakeStream("<?xml version=\"1.0\"?>");
    TypeParam decompressor(text, VoCompressionMode::kDecompress);
    ExpectError([&] { decompressor.Read(result); }, kInvalidContent, kVoBadData);
}

TYPED_TEST(CompressionStream, ThrowsUnlessItIsOpen) {
    std::byte byte{};
    TypeParam stream;
    EXPECT_FALSE(stream.IsOpen());
    ExpectError([&] { stream.Read({&byte, 1}); }, kNotOpen, kVoNotOpen);
    ExpectError([&] { stream.Write({&byte, 1}); }, kNotOpen, kVoNotOpen);
    ExpectError([&] { stream.Flush(); }, kNotOpen, kVoNotOpen);

    VoMemoryStream compressed;
    stream.Open(compressed, VoCompressionMode::kCompress);
    stream.Write({&byte, 1});
    const std::string notFinished = std::is_same_v<TypeParam, VoZLibStream>
                                        ? "ZLIB stream has not been terminated."
                                        : "BZIP2 stream has not been terminated.";
    ExpectError([&] { stream.Close(); }, notFinished, kVoBadData);
    // The failed `Close` has left the stream open, so it can still be finished. After that,
    // writing is refused as if the stream were closed, but `Flush` and `Close` work.
    stream.Finish();
    ExpectError([&] { stream.Write({&byte, 1}); }, kNotOpen, kVoNotOpen);
    stream.Flush(); // allowed even after `Finish`
    stream.Close();

    // Destroying an unfinished stream doesn't throw.
    TypeParam(compressed, VoCompressionMode::kCompress).Write({&byte, 1});
}

// The last byte of the input completes a compressed block of 4096 bytes. This is exactly the size of the
// stream's buffer.
TEST(CompressionStreamBuffer, MayBeFullAtTheEndOfTheInput) {
    // The length, the seed and the level belong together. Changing one of them changes the
    // compressed size, and the test would no longer meet the full buffer.
    Bytes bytes = MakeNoise(3597, 2);
    while (bytes.size() < 99'982)
        bytes.push_back(static_cast<std::byte>(bytes.size() % 2 ? 'a' : 'b'));
    VoMemoryStream compressed;
    VoBZIPStream compressor(compressed, VoCompressionMode::kCompress, 11);
    compressor.Write(bytes);
    // Checked before `Finish`, so it counts only what `Write` has passed on.
    EXPECT_EQ(compressed.GetSize(), 4096);
    compressor.Finish();
    compressed.Seek(0);
    Bytes result(bytes.size());
    VoBZIPStream(compressed, VoCompressionMode::kDecompress).ReadExactly(result);
    EXPECT_EQ(result, bytes);
}

TEST(CompressionStreamLevel, UpToTenDoesntCompressOrThrows) {
    const Bytes zeros(10'000);
    // Uncompressed ZLib data still has a header and a checksum, which makes it larger than its
    // 10,000 bytes of input.
    EXPECT_GT(Compress<VoZLibStream>(zeros, 10).GetSize(), 10'000);
    EXPECT_LT(Compress<VoZLibStream>(zeros, 11).GetSize(), 200);

    VoMemoryStream compressed;
    VoBZIPStream stream;
    ExpectError([&] { stream.Open(compressed, VoCompressionMode::kCompress, 10); },
                "Could not initialize deflating.", kVoCannotOpen);
    EXPECT_FALSE(stream.IsOpen());
    // Closing is allowed although `Open` failed.
    stream.Close();
}
