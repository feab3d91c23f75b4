#include "core/error/exception.h"
#include "data/compression/compression_stream.h"
#include "tests/support/stream_text.h"

#include <cstdlib>

namespace {

template <class Stream>
void Try(const std::string& bytes) {
    try {
        VoMemoryStream packed = StreamOf(bytes);
        Stream unpacker(packed, VoPacking::kUnpack);
        char piece[1000];
        while (unpacker.Read(std::as_writable_bytes(std::span(piece))) == sizeof piece &&
               unpacker.GetPosition() < 10'000'000) {
        }
    } catch (const VoException&) {
    }

    VoMemoryStream packed;
    Stream packer(packed, VoPacking::kPack);
    const std::size_t half = bytes.size() / 2;
    packer.Write(BytesOf(bytes).first(half));
    packer.Write(BytesOf(bytes).subspan(half));
    packer.Finish();
    VoDrippingStream drops(ContentOf(packed), 1 + half % 7);
    VoMemoryStream unpacked;
    Stream(drops, VoPacking::kUnpack).CopyTo(unpacked);
    if (ContentOf(unpacked) != bytes)
        std::abort();
}

} // namespace

/// Any bytes unpack or raise, and any bytes come back from being packed.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const std::string bytes(reinterpret_cast<const char*>(data), size);
    Try<VoZLibStream>(bytes);
    Try<VoBZIPStream>(bytes);
    return 0;
}
