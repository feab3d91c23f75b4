#pragma once

#include <string>

/// Lets every plug-in play a few seconds into a WAVE file, with a picture of its panel beside it, and prints a line
/// about it: its name, its level and how many times faster than real time it was.
///
/// A demonstration has a folder of its own, and writes its files anew each time. The sounds that the instruments play
/// are made there, too; the user's own settings stay as they are.
void VoPlayDemonstration(const std::string& folder);
