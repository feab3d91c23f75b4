#pragma once

#include "core/text/string.h"

/// The file that an instrument plays, as it is stored in the settings.
struct VoSoundFile {
    VoString subPath; ///< relative to the folder for this kind of file
    VoString name;
    bool isCustom = false;  ///< in the user's custom folder; only for samples
    bool isDefault = false; ///< selected automatically, not by the user

    friend bool operator==(const VoSoundFile&, const VoSoundFile&) = default;
};
