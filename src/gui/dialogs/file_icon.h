#pragma once

#include "data/content/content.h"

/// Pixels of a row of text with such a picture, on a screen without scale.
inline constexpr int kVoFileRowHeight = 18;

/// The picture for a file or folder in a row of text. A folder gives itself and all below it one of its own by a
/// file ".directoryicon" (PNG).
decltype(VoContentData::image) VoLoadFileIcon(const VoString& path);
