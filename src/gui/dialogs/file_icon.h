#pragma once

#include "data/content/content.h"

/// The height of a row with a file icon, in pixels before scaling.
inline constexpr int kVoFileRowHeight = 18;

/// Returns the icon of a file or a folder. A PNG file named ".directoryicon" in a folder sets the icon of
/// this folder and of all folders below it.
decltype(VoContentData::image) VoLoadFileIcon(const VoString& path);
