/*
 * Declares the command objects and gathers their addresses in one table, which the help walks in
 * order; a new command needs both a declaration and an entry in that table.
 */
#pragma once

#include "host/commands/command_line.h"

extern const VoCommand kVoListCommand;
extern const VoCommand kVoInfoCommand;
extern const VoCommand kVoProcessCommand;
extern const VoCommand kVoPlayCommand;
extern const VoCommand kVoPanelCommand;
extern const VoCommand kVoWindowCommand;
extern const VoCommand kVoDemoCommand;
extern const VoCommand kVoRegisterCommand;

/// All commands, in the order of the help.
inline constexpr const VoCommand* kVoCommands[] = {
    &kVoListCommand,  &kVoInfoCommand,   &kVoProcessCommand, &kVoPlayCommand,
    &kVoPanelCommand, &kVoWindowCommand, &kVoDemoCommand,    &kVoRegisterCommand,
};
