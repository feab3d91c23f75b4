#pragma once

#include "data/content/content.h"

/// The picture for a file or folder in a row of text. A folder gives itself and all below it one of its own by a
/// file ".directoryicon" (PNG), which is made smaller where it is larger than `size`.
decltype(VoContentData::image) VoLoadFileIcon(const VoString& path, int size);
