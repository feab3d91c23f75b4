#pragma once

#include "core/text/string.h"

/// Copies a file. Replaces an existing file at `destination`, but only when the copy is complete. Does
/// nothing if both paths lead to the same file.
void VoCopyFile(const VoString& source, const VoString& destination);
