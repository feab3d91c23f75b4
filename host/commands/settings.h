#pragma once

#include "host/commands/command_line.h"
#include "host/library.h"

/// Options of every command that works with a plug-in's settings.
inline constexpr VoOption kVoSettingsOptions[] = {
    {"--load", "FILE", "settings to start with"},
    {"--save", "FILE", "where to keep the settings"},
    {"--text", "ID=TEXT", "a parameter's value as people write it: \"delay=350 ms\""},
    {"--set", "ID=NUMBER", "a parameter's value as it is stored"},
};

/// A parameter's value as it is stored, and as `info` shows it: real numbers with as many decimals as count.
std::string VoGetStoredText(const VoParameterDescriptor& parameter, double value);

/// Gives the plug-in what the user asked for: the loaded settings first, then single parameters in their order.
void VoApplySettings(VoHostPlugin& plugin, const VoCommandLine& line);
/// Tells how the single parameters read that the user has set.
void VoShowSettings(VoHostPlugin& plugin, const VoCommandLine& line);
/// Saves the settings where the user wants them, if at all.
void VoSaveSettings(VoHostPlugin& plugin, const VoCommandLine& line);
