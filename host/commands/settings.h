#pragma once

#include "host/commands/command_line.h"
#include "host/library.h"

/// The options of all commands that use a plug-in's settings.
inline constexpr VoCommandOption kVoSettingsOptions[] = {
    {"--load", "FILE", "loads the settings from a file"},
    {"--save", "FILE", "saves the settings to a file"},
    {"--text", "ID=TEXT", "sets a parameter, such as \"delay=100 ms\"; \"info\" lists the IDs"},
    {"--set", "ID=NUMBER", "sets a parameter by its stored number, such as \"delay=0.1\""},
};

/// Formats the stored value of a parameter without trailing zeros. The command "info" prints such numbers,
/// and the option "--set" accepts them.
std::string VoFormatStoredValue(const VoParameterDescriptor& parameter, double value);

/// Applies the options of the command line to the plug-in. Loads the settings file first, and then sets the
/// parameters in the order of their options. Throws an exception if a value is invalid or if the settings
/// can't be saved later.
void VoApplySettings(VoHostPlugin& plugin, const VoCommandLine& commandLine);
/// Prints the new values of the parameters that the command line has set.
void VoPrintChangedParameters(VoHostPlugin& plugin, const VoCommandLine& commandLine);
/// Saves the settings of the plug-in if the command line has the option "--save".
void VoSaveSettingsIfRequested(VoHostPlugin& plugin, const VoCommandLine& commandLine);
