/*
 * Feeds arbitrary bytes to each decompressor, where a `VoException` is a valid outcome, and then
 * compresses the same bytes and restores them. In this second half, an exception or a difference
 * ends the process, which the fuzzer reports.
 */
#include "core/error/exception.h"
#include "data/compression/compression_stream.h"
#include "tests/support/stream_text.h"

#include <cstdlib>

namespace {

template <class Stream>
void TestRoundTrip(const std::string& bytes) {
    try {
        VoMemoryStream compressed = MakeStream(bytes);
        Stream decompressor(compressed, VoCompressionMode::kDecompress);
        char piece[1000];
        // A short read means the end. The limit of 10 MB stops small inputs that expand
        // enormously.
        while (decompressor.Read(std::as_writable_bytes(std::span(piece))) == sizeof piece &&
               decompressor.GetPosition() < 10'000'000) {
        }
    } catch (const VoException&) {
    }

    VoMemoryStream compressed;
    Stream compressor(compressed, VoCompressionMode::kCompress);
    const std::size_t half = bytes.size() / 2;
    compressor.Write(ToBytes(bytes).first(half));
    compressor.Write(ToBytes(bytes).subspan(half));
    compressor.Finish();
    // The second argument varies from 1 to 7 with the input. For 20 bytes, `half` is 10 and the
    // argument is 4.
    VoPartialReadStream drops(GetStreamText(compressed), 1 + half % 7);
    VoMemoryStream decompressed;
    Stream(drops, VoCompressionMode::kDecompress).CopyTo(decompressed);
    if (GetStreamText(decompressed) != bytes)
        std::abort();
}

} // namespace

/// Checks that decompressing any bytes succeeds or throws, and that compressed bytes can be restored.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const std::string bytes(reinterpret_cast<const char*>(data), size);
    TestRoundTrip<VoZLibStream>(bytes);
    TestRoundTrip<VoBZIPStream>(bytes);
    return 0;
}
