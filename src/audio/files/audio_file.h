#pragma once

#include "audio/dsp/sample_buffer.h"
#include "core/stream/stream.h"

/// Loads a sound file. The extension determines the format: "mp3" is MPEG audio, "wav" is WAVE, and all
/// others are VAF, our own format. If the file is invalid, throws an exception that says why.
VoSampleBuffer VoLoadAudioFile(const VoString& path);

/// Each of the following functions loads one format. They read from the current position of `stream`, which
/// must support seeking and know its size.
VoSampleBuffer VoLoadVAF(VoStream& stream);
VoSampleBuffer VoLoadWAVE(VoStream& stream);
VoSampleBuffer VoLoadMPEG(VoStream& stream);
