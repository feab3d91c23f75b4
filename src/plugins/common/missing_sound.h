#pragma once

#include "core/text/string.h"

/// Why an instrument has nothing to play, in a sentence for the user.
/// `file` is the path that its settings name, or empty; `kind` says what it would play: "multisample"; `remedy` is a
/// sentence on how to make that of another file.
VoString VoExplainMissingSound(const VoString& folder, const VoString& file, const VoString& kind,
                               const VoString& remedy = {});
