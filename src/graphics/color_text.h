#pragma once

#include "core/text/string.h"
#include "graphics/color.h"

/// As people type and documents store it: two hexadecimal digits each of red, green, blue and alpha.
VoString VoColorToHexText(VoColor color);
