#pragma once

#include "data/xml/item.h"
#include "host/library.h"
#include "plugins/plugin_table.h"

/// Creates the sound files of the demonstration in a folder. Sets XDG_DATA_HOME to this folder, so that all
/// libraries that are loaded afterwards use its sound files and settings instead of the user's.
void VoCreateInstrumentSounds(const VoString& folder);

/// Returns settings for the demonstration. An instrument plays one of the created sound files, and the result
/// of an effect is clearly audible.
VoXMLItem VoGetDemonstrationSettings(const VoPluginDescriptor& descriptor, VoHostPlugin& plugin);
