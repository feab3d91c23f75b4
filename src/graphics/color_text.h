#pragma once

#include "core/text/string.h"
#include "graphics/color.h"

/// Formats a color as users type it and documents store it: two hexadecimal digits each for red, green, blue
/// and alpha.
VoString VoColorToHexText(VoColor color);
/// Parses a color. A text of eight characters has two hexadecimal digits each for red, green, blue and alpha.
/// Any other text has only red, green and blue, and gives an opaque color. Parsing stops at the first
/// character that isn't a digit.
VoColor VoColorFromHexText(const VoString& text);
