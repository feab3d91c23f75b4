#pragma once

#include "host/sound.h"

#include <string>

/// Reads a sound file of any kind that recording tools write, also from a pipe; "-" is the standard input.
/// Samples lie between -1 and 1, those of floating point as they are.
VoSound VoReadSoundFile(const std::string& path);
