#pragma once

#include "core/stream/stream.h"
#include "graphics/bitmap.h"

class VoResource;

// Each reads a picture from where the stream stands. The stream must know its size.

/// Colours give a picture of colours, made for the screen. A palette and greys give one of indices, in which
/// the index of a grey is its brightness. Only the transparency of colours that have an alpha of their own is
/// read.
VoBitmap VoReadPng(VoStream& stream);
/// Colours give a picture of colours, made for the screen or not, a colour map one of indices.
VoBitmap VoReadTga(VoStream& stream, bool system = false);

VoBitmap VoLoadPngFile(const VoString& path);
VoBitmap VoLoadTgaResource(const VoResource& resource, bool system = false);
