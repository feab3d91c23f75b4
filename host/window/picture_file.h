#pragma once

#include "graphics/bitmap.h"

#include <string>

/// Writes a picture as a PNG file. Raises when the file can't be written.
void VoWritePicture(const std::string& path, const VoBitmap& picture);
