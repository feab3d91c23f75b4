#pragma once

#include "data/values/names.h"

/// The way in which a drawn color changes the pixel below it. `kNone` and invalid values draw nothing. All
/// modes except `kCopy` and `kOverlay` keep the alpha of the pixel.
enum class VoBlendMode {
    kNone,
    kAlphablend,        ///< mixes the color with the pixel, weighted by the alpha of the color
    kModulate,          ///< multiplies the pixel by the color
    kCopy,              ///< replaces the pixel, including its alpha
    kOverlay,           ///< like `kAlphablend`, but also increases the alpha; for transparent bitmaps
    kColor,             ///< gives the pixel the hue of the color
    kInvert,            ///< inverts the pixel and ignores the color
    kAdd,               ///< adds the color, up to white
    kSubtract,          ///< subtracts the color, down to black
    kLighten,           ///< increases the brightness of the pixel by that of the color
    kDarken,            ///< decreases the brightness of the pixel; black has the strongest effect
    kDifference,        ///< subtracts the pixel from the color, down to black
    kIncContrast,       ///< increases the contrast; black has the strongest effect, and white has none
    kDecContrast,       ///< decreases the contrast; black has the strongest effect, and white has none
    kLightenByContrast, ///< "color dodge": lowers the white point; white has the strongest effect
    kDarkenByContrast,  ///< "color burn": increases the black point; black has the strongest effect
    kAddAndOverflow,    ///< adds the full color, ignoring its alpha; channels above 255 wrap around
    kCount,
};

VoNameTable VoGetNameTable(VoBlendMode);
