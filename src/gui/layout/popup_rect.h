#pragma once

#include "gui/layout/axis.h"

/// Returns the bounds of a popup, such as a menu or a help window, next to an anchor rectangle. If `axis` is
/// vertical, the popup is below or above the anchor, otherwise to the right or left. If there isn't enough
/// space, the popup is on one of the other two sides, or covers the anchor.
VoRect VoComputePopupRect(const VoRect& anchor, VoPoint size, VoAxis axis, const VoRect& screen);
