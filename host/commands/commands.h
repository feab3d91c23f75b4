#pragma once

#include "host/commands/command_line.h"

// Every command has a file of its own here, and a line in the table of main.cpp.

extern const VoCommand kVoListCommand;
extern const VoCommand kVoInfoCommand;
extern const VoCommand kVoProcessCommand;
extern const VoCommand kVoPlayCommand;
extern const VoCommand kVoRegisterCommand;
extern const VoCommand kVoDemoCommand;
extern const VoCommand kVoWindowCommand;
extern const VoCommand kVoPanelCommand;
