#pragma once

#include "core/text/string.h"

#include <memory>

class VoBitmap;

/// The picture that a folder gives itself and all below it by a file ".directoryicon" (PNG). Null when there is
/// none: the style has icons for those.
std::shared_ptr<const VoBitmap> VoLoadFileIcon(const VoString& path, int size);
