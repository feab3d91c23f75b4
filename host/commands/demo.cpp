/*
 * Defines the command that passes its first argument, the folder, to the function that writes the
 * demonstrations; it declares no options and does no work of its own.
 */
#include "host/commands/commands.h"
#include "host/demonstration/demonstration.h"

const VoCommand kVoDemoCommand = {
    .name = "demo",
    .argumentNames = "FOLDER",
    .summary = "writes a sound and a picture of every plug-in",
    .description = "Writes a few seconds of sound of every plug-in, and a picture of its panel, to a "
                   "folder. The folder must be new, empty, or from an earlier demonstration.",
    .run =
        [](const VoCommandLine& commandLine) { VoWritePluginDemonstrations(commandLine.GetArguments()[0]); },
};
