#pragma once

#include "data/values/names.h"

/// What drawing makes of the pixel that was there. `kNone`, and every value without a name, draws nothing.
/// But for `kCopy` and `kOverlay` the pixel keeps its alpha.
enum class VoBlendMode {
    kNone,
    kAlphablend,        ///< lays the colour over the pixel
    kModulate,          ///< multiplies
    kCopy,              ///< replaces the pixel, alpha included
    kOverlay,           ///< like `kAlphablend`, and builds up alpha: for pictures that start transparent
    kColor,             ///< gives the pixel the colour's hue
    kInvert,            ///< inverts the pixel, whatever the colour
    kAdd,               ///< adds, up to white
    kSubtract,          ///< subtracts, down to black
    kLighten,           ///< raises the brightness by that of the colour
    kDarken,            ///< lowers the brightness by the colour's distance from white
    kDifference,        ///< the colour less the pixel, never below black
    kIncContrast,       ///< spreads the pixel from middle grey, more for a dark colour
    kDecContrast,       ///< draws the pixel towards middle grey, more for a dark colour
    kLightenByContrast, ///< lowers the white point
    kDarkenByContrast,  ///< raises the black point
    kAddAndOverflow,    ///< adds in full, beginning again at black after white
    kCount,
};

VoNameTable VoNamesOf(VoBlendMode);
