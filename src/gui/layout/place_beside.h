#pragma once

#include "gui/layout/axis.h"

/// Where menus and help open: next to a part of the screen, after it along the axis, before it where that has no room,
/// and on the other axis when there is none either. Only what is too large for all of that lies over the part.
VoRect VoPlaceBeside(const VoRect& part, VoPoint size, VoAxis axis, const VoRect& screen);
