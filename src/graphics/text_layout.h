#pragma once

#include "core/text/string.h"
#include "graphics/drawer.h"

/// Lays a text out in a rectangle by `VoTextFlags` and draws its glyphs.
void VoDrawTextLines(VoDrawer& drawer, const VoFont& font, const VoRect& rectangle, const VoString& text,
                     unsigned flags, VoColor color, VoBlendMode mode);
