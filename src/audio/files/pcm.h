#pragma once

#include "audio/dsp/sample_buffer.h"
#include "core/stream/stream.h"

/// The format of uncompressed sound in a file. The samples are interleaved and little-endian.
struct VoPCMFormat {
    int channelCount = 1;
    int bitDepth = 16;    ///< 8 (unsigned), 16, 24 or 32
    bool isFloat = false; ///< only used with 32 bits
};

/// Reads uncompressed sound from the next `byteCount` bytes. Ignores an incomplete frame at their end. If the
/// stream is shorter, throws an exception with `shortFileMessage` before it allocates memory. So a damaged
/// file can't cause a huge allocation.
VoSampleBuffer VoReadPCM(VoStream& stream, std::int64_t byteCount, const VoPCMFormat& format,
                         const VoString& shortFileMessage);
