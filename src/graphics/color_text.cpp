/*
 * Converts colors to hexadecimal text and back.
 */
#include "graphics/color_text.h"

#include "core/text/formatter.h"

VoString VoColorToHexText(VoColor color) {
    return VoFormat("{0x;02}{1x;02}{2x;02}{3x;02}", color.red, color.green, color.blue, color.alpha);
}

VoColor VoColorFromHexText(const VoString& text) {
    const auto digits = static_cast<std::uint32_t>(text.ToInteger64(16));
    // Rotation moves alpha from the lowest byte to the top: 0x11223380 becomes 0x80112233.
    return text.GetLength() == 8 ? VoColor(std::rotr(digits, 8)) : VoColor(digits | 0xff000000);
}
