#pragma once

#include "graphics/alpha_mask.h"
#include "graphics/bitmap.h"
#include "graphics/icons.h"

// The icons and bitmaps of the host's style. They are drawn from shapes, so they can have any size. At 16 and
// 32 pixels, horizontal and vertical edges are aligned to whole pixels and therefore sharp.

VoAlphaMask VoCreateIconMask(VoStdIcon icon, int pixelSize);
/// Draws the symbol of a message box, such as a question mark. `accent` is the color of the symbol, and
/// `background` the color of the disc behind it.
VoBitmap VoCreateStdBitmap(VoStdBitmap bitmap, int pixelSize, VoColor accent, VoColor background);
