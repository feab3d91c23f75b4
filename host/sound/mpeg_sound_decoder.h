#pragma once

#include "audio/files/mpeg_decoder.h"
#include "host/sound/sound_decoder.h"

/// Returns whether `stream` contains consecutive frames of MPEG audio. The first frames may be damaged. A
/// single frame is no proof, because raw samples sometimes look like one.
bool VoHasMPEGFrames(VoStream& stream);

/// A decoder for MPEG audio. The audio may be embedded in another format, and the file may contain several
/// sounds, one after the other.
class VoMPEGSoundDecoder final : public VoSoundDecoder {
public:
    explicit VoMPEGSoundDecoder(VoStream& stream);

    std::int64_t Read(float* samples, std::int64_t frames) override;

private:
    std::optional<VoMPEGDecoder> decoder_;
    std::span<const std::byte> decodedBytes_; ///< the remaining samples of the current MPEG frame
};
