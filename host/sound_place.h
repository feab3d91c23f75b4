#pragma once

#include "core/text/string.h"
#include "host/library.h"
#include "plugins/plugin_table.h"

/// Where an instrument looks for its sound.
struct VoSoundPlace {
    VoString folder;
    VoString file;            ///< empty when nobody has chosen one
    bool lacksFolder = false; ///< it lies in the user's own folder, and nobody has said which that is
};
VoSoundPlace VoGetSoundPlace(const VoPluginListing& listing, VoHostPlugin& instrument);
