#pragma once

#include "core/stream/stream.h"
#include "graphics/bitmap.h"

class VoResource;

// Readers of image files. They read from the current position of the stream, which must support `GetSize`.

/// Reads a PNG image. Images with a palette and grayscale images without an alpha channel become indexed
/// bitmaps. The index of a gray is its brightness. Transparency is read only from images with an alpha
/// channel. `VoBitmap::IsForScreen` returns true for the bitmap.
VoBitmap VoReadPng(VoStream& stream);
/// Reads a TGA image. Images with a color map become indexed bitmaps.
VoBitmap VoReadTga(VoStream& stream, bool isForScreen = false);

VoBitmap VoLoadPngFile(const VoString& path);
VoBitmap VoLoadTgaResource(const VoResource& resource, bool isForScreen = false);
