#pragma once

#include "graphics/bitmap.h"
#include "gui/control/control.h"

/// Draws the part of a window that lies in a rectangle into the window's picture: parents first, each control
/// over its own area, with what it shows below cut off.
void VoPaintWindow(const VoControl& window, VoBitmap& picture, const VoRect& rectangle);
