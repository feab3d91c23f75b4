#pragma once

#include "host/library.h"

#include <string>

/// Lets every plug-in play a few seconds into a folder of WAVE files, and prints a line about each: its name,
/// its level and how many times faster than real time it was.
void VoPlayDemonstration(const VoHostLibrary& library, const std::string& folder);
