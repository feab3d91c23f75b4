#pragma once

#include "audio/dsp/channels.h"
#include "core/text/string.h"

/// Writes 32-bit float WAVE: every sample as it is. An old file is replaced only by the complete new one.
void VoWriteWaveFile(const VoString& path, const VoChannels& sound, int sampleRate);
