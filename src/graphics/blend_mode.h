#pragma once

/// What drawing makes of the pixel that was there. `None`, and every value without a name, draws nothing. But
/// for `Copy` and `Overlay` the pixel keeps its alpha.
enum class VoBlendMode {
    None,
    Alphablend,        ///< lays the colour over the pixel
    Modulate,          ///< multiplies
    Copy,              ///< replaces the pixel, alpha included
    Overlay,           ///< like Alphablend, and builds up alpha: for pictures that start transparent
    Color,             ///< gives the pixel the colour's hue
    Invert,            ///< inverts the pixel, whatever the colour
    Add,               ///< adds, up to white
    Subtract,          ///< subtracts, down to black
    Lighten,           ///< raises the brightness by that of the colour
    Darken,            ///< lowers the brightness by the colour's distance from white
    Difference,        ///< the colour less the pixel, never below black
    IncContrast,       ///< spreads the pixel from middle grey, more for a dark colour
    DecContrast,       ///< draws the pixel towards middle grey, more for a dark colour
    LightenByContrast, ///< lowers the white point
    DarkenByContrast,  ///< raises the black point
    AddAndOverflow,    ///< adds in full, beginning again at black after white
};
