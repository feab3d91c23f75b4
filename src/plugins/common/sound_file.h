#pragma once

#include "core/text/string.h"

/// The file that an instrument plays, as settings name it.
struct VoSoundFile {
    VoString subPath; ///< its folder within that of its kind
    VoString name;
    bool isCustom = false;  ///< in the user's own folder, which only samples have
    bool isInitial = false; ///< nobody has chosen it

    friend bool operator==(const VoSoundFile&, const VoSoundFile&) = default;
};
