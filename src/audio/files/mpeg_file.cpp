#include "audio/files/audio_file.h"
#include "audio/files/mpeg_decoder.h"
#include "audio/files/pcm.h"
#include "core/stream/memory_stream.h"

VoSampleBuffer VoLoadMPEG(VoStream& stream) {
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
