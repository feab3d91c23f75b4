#pragma once

#include "data/xml/item.h"
#include "host/library.h"
#include "plugins/plugin_table.h"

/// Gives the sounds of instruments a home on the first start: the folder `VoAudioPlugins` among the user's
/// application data, unless the configuration names one. Raises what is wrong with the configuration or its folder.
void VoGiveSoundsAHome();

/// Where an instrument looks for its sound.
struct VoSoundPlace {
    VoString folder;
    VoString file;            ///< empty when nobody has chosen one
    bool lacksFolder = false; ///< it lies in the user's own folder, and nobody has said which that is
};
VoSoundPlace VoGetSoundPlace(const VoPluginListing& listing, VoHostPlugin& instrument);

/// Writes a configuration by which libraries look for sounds in that home.
void VoNameHome(const VoString& home, const VoString& configurationFolder);

/// Makes sounds for the instruments in a folder, and lets libraries that are loaded from now on look for sounds and
/// settings there instead of the user's.
void VoPrepareSounds(const VoString& folder);

/// The plug-in's own settings, with what lets an instrument play such a sound, or lets one hear what an effect does.
VoXMLItem VoGetAudibleSettings(const VoPluginListing& listing, VoHostPlugin& plugin);
