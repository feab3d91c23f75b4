#include "core/stream/size_stream.h"
#include "data/compression/compression_stream.h"
#include "support/expect_error.h"
#include "support/stream_text.h"

#include <algorithm>
#include <random>

namespace {

using Bytes = std::vector<std::byte>;

Bytes MakeNoise(std::size_t size, unsigned seed = 1) {
    std::mt19937 random(seed);
    Bytes bytes(size);
    std::generate(bytes.begin(), bytes.end(), [&] { return static_cast<std::byte>(random()); });
    return bytes;
}

template <class Stream>
VoMemoryStream Pack(std::span<const std::byte> bytes, int level = 100) {
    VoMemoryStream packed;
    Stream packer(packed, VoPacking::kPack, level);
    packer.Write(bytes);
    packer.Finish();
    packed.Seek(0);
    return packed;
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

TYPED_TEST(CompressionStream, GivesBackWhatWasPacked) {
    for (const std::size_t size : {0, 1, 4096, 10'000, 2'000'000}) {
        const Bytes bytes = MakeNoise(size);
        VoMemoryStream packed = Pack<TypeParam>(bytes);
        packed.Seek(0, VoSeekOrigin::kEnd);
        packed.WriteString("what follows");
        packed.Seek(0);

        TypeParam unpacker(packed, VoPacking::kUnpack);
        Bytes result(size + 100);
        EXPECT_EQ(unpacker.Read(result), size);
        result.resize(size);
        EXPECT_EQ(result, bytes);
        EXPECT_EQ(unpacker.GetPosition(), static_cast<std::int64_t>(size));
        EXPECT_TRUE(unpacker.IsEndOfStream());
        EXPECT_EQ(unpacker.Read(result), 0U);
    }
}

TYPED_TEST(CompressionStream, PacksAnyPieces) {
    const Bytes bytes = MakeNoise(5000);
    VoMemoryStream packed;
    TypeParam packer(packed, VoPacking::kPack);
    for (const std::byte byte : bytes) {
        packer.Write({&byte, 1});
        packer.Write({});
    }
    EXPECT_EQ(packer.GetPosition(), 5000);
    packer.Finish();
    packer.Close();
    packed.Seek(0);
    Bytes result(bytes.size());
    TypeParam(packed, VoPacking::kUnpack).ReadExactly(result);
    EXPECT_EQ(result, bytes);
}

TYPED_TEST(CompressionStream, IsAtItsEndOnlyBehindTheLastByte) {
    VoMemoryStream packed = Pack<TypeParam>(Bytes(10'000));
    TypeParam unpacker(packed, VoPacking::kUnpack);
    std::size_t size = 0;
    std::byte piece[100];
    while (!unpacker.IsEndOfStream())
        size += unpacker.Read(piece);
    EXPECT_EQ(size, 10'000U);
}

TYPED_TEST(CompressionStream, SeeksForwardByReading) {
    Bytes bytes = MakeNoise(3000);
    VoMemoryStream packed = Pack<TypeParam>(bytes);
    TypeParam unpacker(packed, VoPacking::kUnpack);
    unpacker.Seek(2000);
    EXPECT_EQ(unpacker.template ReadNumber<std::uint8_t>(), static_cast<std::uint8_t>(bytes[2000]));
    ExpectError([&] { unpacker.Seek(0); }, "Service \"backward seek in a stream\" is not implemented.",
                kVoNotImplemented);
    VoSizeStream window(unpacker, 100, true);
    window.Seek(10);
    EXPECT_THROW(window.Seek(0), VoException);
    EXPECT_EQ(window.GetPosition(), 10) << "where it still is";
}

TYPED_TEST(CompressionStream, RefusesDamagedAndCutData) {
    const Bytes bytes = MakeNoise(3000);
    VoMemoryStream packed = Pack<TypeParam>(bytes);
    const auto all = packed.GetBytes();
    Bytes result(bytes.size() + 1);
    for (const std::size_t size : {std::size_t{0}, std::size_t{1}, all.size() / 2, all.size() - 1}) {
        VoMemoryStream cut;
        cut.AttachExternal(all.first(size));
        TypeParam unpacker(cut, VoPacking::kUnpack);
        ExpectError([&] { unpacker.Read(result); }, kInvalidContent, kVoBadData);
    }
    VoMemoryStream text = StreamOf("<?xml version=\"1.0\"?>");
    TypeParam unpacker(text, VoPacking::kUnpack);
    ExpectError([&] { unpacker.Read(result); }, kInvalidContent, kVoBadData);
}

TYPED_TEST(CompressionStream, RaisesWhileItIsNotOpen) {
    std::byte byte{};
    TypeParam stream;
    EXPECT_FALSE(stream.IsOpen());
    ExpectError([&] { stream.Read({&byte, 1}); }, kNotOpen, kVoNotOpen);
    ExpectError([&] { stream.Write({&byte, 1}); }, kNotOpen, kVoNotOpen);
    ExpectError([&] { stream.Flush(); }, kNotOpen, kVoNotOpen);

    VoMemoryStream packed;
    stream.Open(packed, VoPacking::kPack);
    stream.Write({&byte, 1});
    const std::string notFinished = std::is_same_v<TypeParam, VoZLibStream>
                                        ? "ZLIB stream has not been terminated."
                                        : "BZIP2 stream has not been terminated.";
    ExpectError([&] { stream.Close(); }, notFinished, kVoBadData);
    stream.Finish();
    ExpectError([&] { stream.Write({&byte, 1}); }, kNotOpen, kVoNotOpen);
    stream.Flush(); // what it has written may still be held back further on
    stream.Close();

    // Goes without a word, though it was never finished.
    TypeParam(packed, VoPacking::kPack).Write({&byte, 1});
}

// The last byte completes a block whose packed form is 4096 bytes long, the size of the stream's buffer.
TEST(CompressionStreamBuffer, MayEndTogetherWithTheInput) {
    Bytes bytes = MakeNoise(3597, 2);
    while (bytes.size() < 99'982)
        bytes.push_back(static_cast<std::byte>(bytes.size() % 2 ? 'a' : 'b'));
    VoMemoryStream packed;
    VoBZIPStream packer(packed, VoPacking::kPack, 11);
    packer.Write(bytes);
    EXPECT_EQ(packed.GetSize(), 4096);
    packer.Finish();
    packed.Seek(0);
    Bytes result(bytes.size());
    VoBZIPStream(packed, VoPacking::kUnpack).ReadExactly(result);
    EXPECT_EQ(result, bytes);
}

TEST(CompressionStreamLevel, OfTenAndLessStoresOrFails) {
    const Bytes zeros(10'000);
    EXPECT_GT(Pack<VoZLibStream>(zeros, 10).GetSize(), 10'000);
    EXPECT_LT(Pack<VoZLibStream>(zeros, 11).GetSize(), 200);

    VoMemoryStream packed;
    VoBZIPStream stream;
    ExpectError([&] { stream.Open(packed, VoPacking::kPack, 10); }, "Could not initialize deflating.",
                kVoCannotOpen);
    EXPECT_FALSE(stream.IsOpen());
    stream.Close();
}
