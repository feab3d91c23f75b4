#include "audio/files/audio_file.h"
#include "audio/files/mpeg_decoder.h"
#include "audio/files/pcm.h"
#include "core/stream/memory_stream.h"

namespace {

/// Throws "Out of memory." if the decoded file won't fit into the free memory. Estimating the length takes
/// less than a hundredth of the time for decoding.
void RequireMemoryForDecoding(VoStream& stream) {
    constexpr int kBytesPerSample = 2 + 4; // a 16-bit sample, and the float to which it is converted
    const std::int64_t start = stream.GetPosition();
    VoMPEGDecoder decoder(stream, VoMPEGDecoder::SampleFormat::k16Bit);
    VoRequireFreeMemory(decoder.EstimateLength() * decoder.GetChannelCount() * kBytesPerSample);
    stream.Seek(start);
}

} // namespace

VoSampleBuffer VoLoadMPEG(VoStream& stream) {
    RequireMemoryForDecoding(stream);
    VoMPEGDecoder decoder(stream, VoMPEGDecoder::SampleFormat::k16Bit);
    VoMemoryStream samples;
    for (auto frame = decoder.Decode(); !frame.empty(); frame = decoder.Decode())
        samples.Write(frame);
    samples.Seek(0);
    VoSampleBuffer sound = VoReadPCM(samples, samples.GetSize(), {decoder.GetChannelCount(), 16},
                                     "Error decompressing MPEG stream.");
    sound.SetSampleRate(decoder.GetSampleRate());
    return sound;
}
