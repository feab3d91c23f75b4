#include "graphics/color_text.h"

#include "core/text/formatter.h"

VoString VoColorToHexText(VoColor color) {
    return VoFormat("{0x;02}{1x;02}{2x;02}{3x;02}", color.red, color.green, color.blue, color.alpha);
}
