#pragma once

#include "graphics/bitmap.h"

#include <string>

/// Raises when the name is one for other pictures than PNG.
void VoCheckPicture(const std::string& path);
/// Writes a picture as a PNG file. Raises when the file can't be written.
void VoWritePicture(const std::string& path, const VoBitmap& picture);
