#pragma once

#include <string>

/// Lets every plug-in play a few seconds into a folder of WAVE files, and prints a line about each: its name,
/// its level and how many times faster than real time it was. The sounds that the instruments play are made
/// there too; the user's own settings stay as they are.
void VoPlayDemonstration(const std::string& folder);
