#pragma once

#include "core/text/string.h"

// Samples, multisamples and subsample libraries have a home: a folder with one for each of them. The configuration among
// the user's application data names it.

/// Gives the sounds of instruments a home on the first start: the folder `VoAudioPlugins` beside the configuration,
/// unless that names one. Raises what is wrong with either.
void VoGiveSoundsAHome();

/// Makes a home of that folder, with a new configuration.
void VoMakeHome(const VoString& home);
