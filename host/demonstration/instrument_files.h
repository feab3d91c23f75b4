#pragma once

#include "audio/dsp/sample_buffer.h"
#include "core/text/string.h"

#include <span>

// These functions create sounds and write them in the file formats of the instruments.

/// Returns the mono sound of a plucked string. Its high partials decay faster than the low ones. `brightness`
/// is the level of the high partials, from 0 for a sine tone to 1.
VoSampleBuffer VoSynthesizePluckedString(double frequency, double duration, double brightness,
                                         int sampleRate);

/// Writes a multisample, which is a file with recordings of soft and loud notes. `layers` contains a mono
/// sound for each velocity layer, the softest first.
void VoWriteMultiSampleFile(const VoString& path, std::span<const VoSampleBuffer> layers);

/// Writes a subsample library, which is a file with the spectra of several sounds, divided into frequency
/// bands. The sounds must be mono.
void VoWriteSubSampleLibraryFile(const VoString& path, std::span<const VoSampleBuffer> sounds);
