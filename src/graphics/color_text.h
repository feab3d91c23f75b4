#pragma once

#include "core/text/string.h"
#include "graphics/color.h"

/// As people type and documents store it: two hexadecimal digits each of red, green, blue and alpha.
VoString VoColorToHexText(VoColor color);
/// Eight digits, or fewer for red, green and blue of an opaque colour. Whatever follows the digits is ignored;
/// without any the colour is black.
VoColor VoColorFromHexText(const VoString& text);
