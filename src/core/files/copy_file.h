#pragma once

#include "core/text/string.h"

/// Copies a file over whatever stands at `destination`, which changes only when the copy is complete. A file
/// is its own copy already, also under another name.
void VoCopyFile(const VoString& source, const VoString& destination);
