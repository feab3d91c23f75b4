#include "audio/files/audio_file.h"
#include "audio/files/pcm.h"
#include "audio/files/program_stream.h"
#include "audio/files/riff.h"
#include "core/error/exception.h"
#include "core/stream/memory_stream.h"
#include "core/stream/size_stream.h"

#include <array>
#include <memory>
#include <mpg123.h>

namespace {

struct DeleteDecoder {
    void operator()(mpg123_handle* decoder) const { mpg123_delete(decoder); }
};
using Decoder = std::unique_ptr<mpg123_handle, DeleteDecoder>;

Decoder MakeDecoder() {
    Decoder decoder(mpg123_new(nullptr, nullptr));
    // A damaged place costs no more than itself, however long it is.
    if (!decoder || mpg123_param(decoder.get(), MPG123_ADD_FLAGS, MPG123_QUIET, 0) != MPG123_OK ||
        mpg123_param(decoder.get(), MPG123_RESYNC_LIMIT, -1, 0) != MPG123_OK ||
        mpg123_open_feed(decoder.get()) != MPG123_OK)
        VoThrowInvalidFile("Error initializing MPEG decoder.");
    return decoder;
}

/// Decodes all that `stream` still has. The decoder finds the first frame, and passes over tags and damage.
VoSampleBuffer Decode(VoStream& stream) {
    constexpr std::size_t kLongestGap = 64 << 20; ///< bytes without sound, behind which none is looked for
    std::size_t gap = 0;
    const Decoder decoder = MakeDecoder();
    long sampleRate = 0;
    int channelCount = 0;
    VoMemoryStream samples;
    std::array<std::byte, 16384> input;
    std::array<std::byte, 65536> output;
    for (;;) {
        std::size_t count = 0;
        const int result = mpg123_read(decoder.get(), output.data(), output.size(), &count);
        samples.Write(std::span(output).first(count));
        if (count > 0)
            gap = 0;
        if (result == MPG123_NEED_MORE) {
            const std::size_t size = stream.Read(input);
            if (size == 0 || (gap += size) > kLongestGap)
                break;
            if (mpg123_feed(decoder.get(), reinterpret_cast<const unsigned char*>(input.data()), size) !=
                MPG123_OK)
                VoThrowInvalidFile("Error decompressing MPEG stream.");
        } else if (result == MPG123_NEW_FORMAT) {
            // What comes later in another rate or number of channels is brought to those of the first frame.
            int encoding = 0;
            mpg123_getformat(decoder.get(), &sampleRate, &channelCount, &encoding);
            mpg123_format_none(decoder.get());
            if (mpg123_format(decoder.get(), sampleRate, channelCount, MPG123_ENC_SIGNED_16) != MPG123_OK)
                VoThrowInvalidFile("Error decompressing MPEG stream.");
        } else if (result != MPG123_OK) {
            if (channelCount == 0)
                break;
            VoThrowInvalidFile("Error decompressing MPEG stream.");
        }
    }
    if (channelCount == 0)
        VoThrowInvalidFile("Error initializing MPEG decoder.");
    samples.Seek(0);
    VoSampleBuffer sound =
        VoReadPCM(samples, samples.GetSize(), {channelCount, 16}, "Error decompressing MPEG stream.");
    sound.SetSampleRate(static_cast<int>(sampleRate));
    return sound;
}

VoSampleBuffer DecodeProgramStream(VoStream& stream) {
    VoProgramStreamAudio audio(stream);
    if (audio.IsEndOfStream())
        VoThrowInvalidFile("MPEG stream header error.");
    return Decode(audio);
}

VoSampleBuffer DecodeRIFF(VoStream& stream) {
    VoRIFFChunks chunk(stream);
    while (chunk.Next())
        if (chunk.Is("data")) {
            VoSizeStream data(stream, chunk.GetLength().value_or(0), false);
            return Decode(data);
        }
    VoThrowInvalidFile("Invalid MPEG header in WAVe file.");
}

} // namespace

VoSampleBuffer VoLoadMPEG(VoStream& stream) {
    constexpr std::array<std::uint8_t, 4> kPackStart{0, 0, 1, 0xBA};
    const std::int64_t start = stream.GetPosition();
    std::array<std::uint8_t, 12> header{};
    stream.ReadUpTo(std::as_writable_bytes(std::span(header)));
    const auto startsWith = [&](std::string_view text) {
        return std::equal(text.begin(), text.end(), header.begin());
    };
    if (startsWith("RIFF"))
        return DecodeRIFF(stream);
    std::int64_t skipped = 0;
    if (startsWith("INFO"))
        skipped = 8 + (std::int64_t{header[4]} << 24 | header[5] << 16 | header[6] << 8 | header[7]);
    else if (startsWith("ID3"))
        skipped = 10 + (std::int64_t{header[6]} << 21 | header[7] << 14 | header[8] << 7 | header[9]);
    stream.Seek(start + skipped);
    return std::equal(kPackStart.begin(), kPackStart.end(), header.begin()) ? DecodeProgramStream(stream)
                                                                            : Decode(stream);
}
