#pragma once

#include "audio/files/mpeg_decoder.h"
#include "host/sound/sound_source.h"

/// Whether frames of MPEG audio follow one another there, though the first ones may be damaged. Samples without a header look
/// like a frame now and then.
bool VoHasMPEGFrames(VoStream& stream);

/// MPEG audio, however it is packed and however many sounds were joined.
class VoMPEGSound final : public VoSoundSource {
public:
    explicit VoMPEGSound(VoStream& stream);

    std::int64_t Read(float* samples, std::int64_t frames) override;

private:
    std::optional<VoMPEGDecoder> decoder_;
    std::span<const std::byte> rest_; ///< of the last frame of MPEG audio
};
