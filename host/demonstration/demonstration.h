#pragma once

#include <string>

/// Writes a few seconds of sound of every plug-in and a picture of its panel to a folder. Prints a line for
/// each plug-in with its level and speed.
///
/// Throws an exception unless the folder is new, empty or an earlier demonstration, whose files are replaced.
/// The folder also gets the sound files that the instruments play. The user's own sound files and settings
/// stay unchanged.
void VoWritePluginDemonstrations(const std::string& folder);
