#pragma once

#include "graphics/bitmap.h"

#include <string>

/// Writes a PNG file. Throws if this fails or would replace a file that isn't a picture.
void VoWritePNGFile(const std::string& path, const VoBitmap& bitmap);
