#pragma once

#include "graphics/bitmap.h"
#include "gui/control/control.h"

/// Draws the part of a window inside `dirtyRect` into the window's bitmap. Parents are drawn before their
/// children, and each control is clipped to its visible area.
void VoPaintWindow(const VoControl& window, VoBitmap& bitmap, const VoRect& dirtyRect);
