#pragma once

#include "core/text/string.h"

// Samples, multisamples and subsample libraries have a home: a folder with one for each of them.

/// Gives the sounds of instruments a home on the first start: the folder `VoAudioPlugins` among the user's
/// application data, unless the configuration names one. Raises what is wrong with the configuration or its folder.
void VoGiveSoundsAHome();

/// Writes a configuration by which libraries look for sounds in that home.
void VoNameHome(const VoString& home, const VoString& configurationFolder);

/// Makes the folders of a home that aren't there.
void VoMakeHome(const VoString& home);
