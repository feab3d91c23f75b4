#pragma once

#include "graphics/alpha_mask.h"
#include "graphics/bitmap.h"
#include "graphics/icons.h"

// The icons and pictures of the host's look, drawn as shapes at any size. At 16 and 32 pixels all straight
// edges lie between pixels.

VoAlphaMask VoMakeIconMask(VoStdIcon icon, int pixelSize);
/// `light` for what the picture says, over a disc of `ground`.
VoBitmap VoDrawStdBitmap(VoStdBitmap bitmap, int pixelSize, VoColor light, VoColor ground);
