#pragma once

#include "core/stream/size_stream.h"
#include "host/sound/sndfile_sound_decoder.h"

#include <array>
#include <span>
#include <vector>

/// A decoder for Ogg files. Recordings of web radio contain several logical streams, one after the other.
/// They are joined into one sound with the sample rate and the number of channels of the first stream. The
/// channels are in the order of WAVE files.
class VoOggSoundDecoder final : public VoSoundDecoder {
public:
    explicit VoOggSoundDecoder(VoStream& file);

    std::int64_t Read(float* samples, std::int64_t frames) override;

private:
    struct LogicalStream {
        LogicalStream(VoStream& file, std::int64_t size) : stream(file, size, true), decoder(stream) {}
        VoSizeStream stream;
        VoSndfileSoundDecoder decoder;
        std::span<const int> channelOrder; ///< see `GetChannelOrder`
    };

    bool OpenNextStream();
    std::int64_t ReadCurrentStream(float* samples, std::int64_t frames);
    std::int64_t ReadResampled(float* samples, std::int64_t frames);
    bool ReadNextFrame();

    VoStream& file_;
    std::int64_t nextStreamOffset_ = 0; ///< start of the next logical stream; -1 after the last one
    std::unique_ptr<LogicalStream> currentStream_;

    // These members convert logical streams whose format differs from that of the first stream.
    std::vector<float> frame_; ///< the last frame that was read, in the format of its stream
    std::vector<std::array<float, 4>> neighborSamples_; ///< for each channel, the four samples to interpolate
    double fraction_ = 0;   ///< distance from the second neighbor sample to the next output sample
    int framesPastEnd_ = 0; ///< number of silent frames added after the end of the stream
};
