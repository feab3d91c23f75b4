#pragma once

#include <string>

/// Writes a few seconds of sound of every plug-in and a picture of its panel to a folder. Prints a line for
/// each plug-in with its level and speed.
///
/// Replaces the files of an earlier demonstration. Throws an exception if the folder contains other files.
/// Also creates the sound files that the instruments play there, and doesn't change the user's own files and
/// settings.
void VoWritePluginDemonstrations(const std::string& folder);
