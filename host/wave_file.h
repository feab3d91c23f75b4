#pragma once

#include "core/text/string.h"
#include "host/sound.h"

/// Raises when a sound of that length has no room in a WAVE file.
void VoCheckWaveLength(int channels, double frames);

/// Writes 32-bit float WAVE: every sample as it is. An old file is replaced only by the complete new one.
void VoWriteWaveFile(const VoString& path, const VoSound& sound);
