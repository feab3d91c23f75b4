#pragma once

#include "audio/dsp/sample_buffer.h"
#include "core/stream/stream.h"

/// Loads a sound file: MPEG audio by the extension "mp3", WAVE by "wav", the system's own format by any
/// other. Whatever is wrong with the file is raised as "Invalid file contents. " and the reason.
VoSampleBuffer VoLoadAudioFile(const VoString& path);

/// Each reads one format from where the stream stands. The stream must know its size and be able to seek.
VoSampleBuffer VoLoadVAF(VoStream& stream);
VoSampleBuffer VoLoadWAVE(VoStream& stream);
VoSampleBuffer VoLoadMPEG(VoStream& stream);
