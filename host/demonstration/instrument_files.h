#pragma once

#include "audio/dsp/sample_buffer.h"
#include "core/text/string.h"

#include <span>

// Sounds that the host makes itself, and the files in which instruments look for such sounds.

/// A plucked string, mono: bright at first, then dying away from the top. `brightness` is 1 for a guitar,
/// less for a softer touch.
VoSampleBuffer VoMakePluckedString(double frequency, double seconds, double brightness, int sampleRate);

/// A multisample with one track, a layer for each sound, the softest first.
void VoWriteMultiSampleFile(const VoString& path, std::span<const VoSampleBuffer> layers);

/// A subsample library that offers each sound's share in every band.
void VoWriteSubSampleLibraryFile(const VoString& path, std::span<const VoSampleBuffer> sounds);
