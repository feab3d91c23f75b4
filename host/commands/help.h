#pragma once

#include "host/commands/command_line.h"

/// Returns how the user has called this program, such as "./run" or "vohost".
VoString VoGetProgramName();

/// Returns one line that shows how to type a command, such as "Usage: ./run info PLUGIN".
std::string VoFormatUsage(const VoCommand& command);
/// Returns the help of a command: its usage, description and options.
std::string VoFormatCommandHelp(const VoCommand& command);
/// Returns a list of all commands, with one line for each.
std::string VoFormatCommandList();
