/*
 * Tests the MD5 stream with known digests and its base class with a simple hash that adds bytes.
 * The base class collects written bytes into blocks of a fixed size and passes them to
 * `DigestBlock`, however the writes are divided.
 */
#include "core/stream/md5_stream.h"
#include "support/expect_error.h"
#include "support/stream_text.h"

#include <gtest/gtest.h>

#include <numeric>

namespace {

// Ends the message and returns its digest as lower-case hexadecimal text. The memory stream must
// go back to 0 first, because `ReadAsHexText` starts at the current position.
std::string Finish(VoMD5Stream& stream) {
    VoMemoryStream digest;
    digest.Write(stream.Finish());
    digest.Seek(0);
    return digest.ReadAsHexText().ToLower().ToUTF8();
}

} // namespace

TEST(MD5Stream, DigestsMessages) {
    // MD5 appends a marker byte and a length of 8 bytes. 55 + 1 + 8 = 64 fills one block exactly,
    // while 56 bytes already need a second block.
    const struct {
        std::string message;
        const char* digest;
    } messages[] = {
        {"", "d41d8cd98f00b204e9800998ecf8427e"},
        {"abc", "900150983cd24fb0d6963f7d28e17f72"},
        // After these messages, the last block has just enough space for the length, too little space, or
        // none.
        {std::string(55, 'a'), "ef1772b6dff9a122358552954ad0df65"},
        {std::string(56, 'a'), "3b0c8ac703f828b04c6c197006d17218"},
        {std::string(64, 'a'), "014842d480b571495a4a0363793f7367"},
        {std::string(1000, 'a'), "cabe45dcc9ae5b66ba86600cca6b8ba8"},
    };
    VoMD5Stream stream; // one stream for all messages, because `Finish` starts a new message
    for (const auto& [message, digest] : messages) {
        stream.Write(ToBytes(message));
        EXPECT_EQ(Finish(stream), digest) << message.size();
        // The same message in single bytes must give the same digest, so block borders may not
        // depend on the sizes of the writes.
        for (const char& byte : message)
            stream.Write(ToBytes({&byte, 1}));
        EXPECT_EQ(Finish(stream), digest) << message.size() << " in single bytes";
    }
}

TEST(HashStream, DigestsWholeBlocks) {
    struct Sums final : VoHashStream {
        explicit Sums(std::size_t blockSize) : VoHashStream(blockSize) {}
        void WriteDigest(VoStream& target) override { target.Write(std::as_bytes(std::span(sums))); }
        int GetDigestSize() const override { return static_cast<int>(sums.size()); }
        void DigestBlock(std::span<const std::byte> block) override {
            // Appends one character per block, so `sums` shows both the number of blocks and their
            // content.
            sums +=
                static_cast<char>(std::accumulate(block.begin(), block.end(), 0, [](int sum, std::byte byte) {
                    return sum + static_cast<int>(byte);
                }));
        }
        std::string sums;
    } hash(3);
    hash.Write(ToBytes({"\1\2", 2}));
    hash.Write(ToBytes({"\3\4\5\6\7", 5}));
    // The first block is completed by the second write: 1 + 2 + 3 = 6. The next is 4 + 5 + 6 = 15,
    // octal 17. The 7 waits for more bytes.
    EXPECT_EQ(hash.sums, "\6\17");
    hash.FlushBlock();
    // Nothing is waiting after the first flush, so the second must not add a block.
    hash.FlushBlock();
    EXPECT_EQ(hash.sums, "\6\17\7");
    ExpectError([] { Sums(0).Write(ToBytes("a")); }, "Cryptographic hash stream has not been initialized.");
}
