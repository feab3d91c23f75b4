#pragma once

#include "data/xml/item.h"
#include "host/library.h"
#include "plugins/plugin_table.h"

/// Makes sounds for the instruments in a folder, and lets libraries that are loaded from now on look for sounds and
/// settings there instead of the user's.
void VoPrepareSounds(const VoString& folder);

/// The plug-in's own settings, with what lets an instrument play such a sound, or lets one hear what an effect does.
VoXMLItem VoGetAudibleSettings(const VoPluginListing& listing, VoHostPlugin& plugin);
