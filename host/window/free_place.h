#pragma once

#include "graphics/geometry.h"

#include <vector>

/// Where a new window of that size and place hides no other's caption: as near as possible, and on the screen. Of each
/// of the others, the lowest first, a part of its caption as large as the handle stays in reach, if there is room.
VoPoint VoFindFreePlace(const VoRect& wanted, std::vector<VoRect> others, const VoRect& screen,
                        VoPoint handle);
