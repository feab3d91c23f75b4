#pragma once

#include "core/text/string.h"

/// Folders that the system keeps for a purpose.
enum class VoSystemFolder {
    kData = 0,     ///< configuration and registrations: $XDG_DATA_HOME, else ~/.local/share
    kUserData = 1, ///< presets and the state of windows: $XDG_CONFIG_HOME, else ~/.config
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
    kTemp = 14, ///< $TMPDIR, else /tmp
    kCount,
};

/// "userdocuments" for `kUserDocuments`: how documents and icons name the folder.
VoString VoGetSystemFolderKeyword(VoSystemFolder folder);
/// Makes the folder when it is missing. Raises "Could not retrieve system path." when there is no place for
/// it, and for a place whose name is no text.
VoString VoGetSystemPath(VoSystemFolder folder);
