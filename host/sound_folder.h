#pragma once

#include "core/text/string.h"

// The sound folder contains the files of the instruments. It has subfolders for samples, multisamples and
// subsample libraries. The configuration file in the user's data folder contains the path of the sound
// folder.

/// Creates the sound folder if it doesn't exist yet: the folder `VoAudioPlugins` next to the configuration
/// file. Does nothing if the configuration contains another path. Throws if the configuration can't be read
/// or the folder can't be created.
void VoSetUpSoundFolder();

/// Creates a sound folder with this path and a new configuration file that contains the path.
void VoCreateSoundFolder(const VoString& soundFolder);
