#pragma once

#include "core/stream/size_stream.h"
#include "host/sound/sndfile_sound.h"

#include <array>
#include <span>
#include <vector>

/// The sound of an Ogg file: all its pieces, which recorded radio has one behind the other, with the channels in the order
/// of WAVE files. All are brought to the rate and the number of channels of the first.
class VoOggSound final : public VoSoundSource {
public:
    explicit VoOggSound(VoStream& file);

    std::int64_t Read(float* samples, std::int64_t frames) override;

private:
    struct Piece {
        Piece(VoStream& file, std::int64_t size) : stream(file, size, true), sound(stream) {}
        VoSizeStream stream;
        VoSndfileSound sound;
        std::span<const int> order; ///< where each channel lies; empty when they lie as in WAVE files
    };

    bool OpenNext();
    std::int64_t ReadPiece(float* samples, std::int64_t frames);
    std::int64_t ReadOther(float* samples, std::int64_t frames);
    bool TakeFrame();

    VoStream& file_;
    std::int64_t next_ = 0; ///< where the next piece begins; -1 behind the last
    std::unique_ptr<Piece> piece_;

    // Where a piece isn't like the first one:
    std::vector<float> frame_;
    std::vector<std::array<float, 4>> around_; ///< the samples of each channel around the next frame
    double way_ = 0;                           ///< from the second of them to the third
    int silence_ = 0;                          ///< frames that were taken behind its end
};
