#pragma once

#include "audio/dsp/sample_buffer.h"
#include "core/stream/stream.h"

/// How sound lies in a file: frame after frame, the channels of a frame side by side, little-endian.
struct VoPCMFormat {
    int channelCount = 1;
    int bits = 16;        ///< of a sample: 8 (unsigned), 16, 24 or 32
    bool isFloat = false; ///< counts for 32 bits only
};

/// Reads as many whole frames as lie in the next `byteCount` bytes. Raises `shortFileMessage` when the stream
/// has fewer bytes; the length that a file claims costs no memory before it is known to be there.
VoSampleBuffer VoReadPCM(VoStream& stream, std::int64_t byteCount, const VoPCMFormat& format,
                         const VoString& shortFileMessage);
