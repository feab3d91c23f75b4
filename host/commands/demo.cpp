#include "host/commands/commands.h"
#include "host/demonstration/demonstration.h"

const VoCommand kVoDemoCommand = {
    "demo",
    "FOLDER",
    "lets every plug-in play a few seconds into a folder",
    {},
    [](const VoCommandLine& line) { VoPlayDemonstration(line.GetArguments()[0]); }};
