#pragma once

#include "core/text/string.h"

/// Standard folders of the operating system.
enum class VoSystemFolder {
    kData = 0,     ///< configuration and registered plug-ins: $XDG_DATA_HOME or ~/.local/share
    kUserData = 1, ///< presets and window states: $XDG_CONFIG_HOME or ~/.config
    kDocuments = 2,
    kUserDocuments = 3,
    kProgramFiles = 4,
    kComponents = 5,
    kStartMenu = 6,
    kUserStartMenu = 7,
    kStartMenuPrograms = 8,
    kUserStartMenuPrograms = 9,
    kDesktop = 10,
    kUserDesktop = 11,
    kSystem = 12,
    kFonts = 13,
    kTemp = 14, ///< $TMPDIR or /tmp
    kCount,
};

/// Returns the keyword of a folder, for example "userdocuments" for `kUserDocuments`. File dialogs can use it
/// to look up the icon of the folder.
VoString VoGetSystemFolderKeyword(VoSystemFolder folder);
/// Returns the path of a standard folder, and creates the folder if it is missing. Throws "Could not retrieve
/// system path." if the user's home folder is unknown. Also throws if the path isn't valid UTF-8.
VoString VoGetSystemPath(VoSystemFolder folder);
