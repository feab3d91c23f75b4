#pragma once

#include "core/text/string.h"

/// Returns a sentence for the user that explains why an instrument has nothing to play.
/// - `folder` is the folder for this kind of file.
/// - `file` is the path of the file from the settings, or empty.
/// - `kind` names the kind of file, for example "multisample".
/// - `suggestion` is a sentence that explains how to create such a file.
VoString VoExplainMissingSound(const VoString& folder, const VoString& file, const VoString& kind,
                               const VoString& suggestion = {});
