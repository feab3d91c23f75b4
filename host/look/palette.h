#pragma once

#include "graphics/color.h"

/// The colours of a look. These are a slate in a dark room, on which what the user has set is written in one warm
/// light.
struct VoPalette {
    VoColor outline{0xff0b0c0f}; ///< of windows and menus
    VoColor well{0xff14171b};    ///< captions, trackers, edits, lists; what is pressed
    VoColor window{0xff20242b};
    VoColor panel{0xff262b33};    ///< menus, too
    VoColor raised{0xff373c4a};   ///< buttons, areas of values, marked rows, grounds of graphs
    VoColor hovered{0xff474d5d};  ///< selected rows and texts, ticked boxes, too
    VoColor hairline{0xff3a414d}; ///< frames of what is disabled, too
    VoColor frame{0xff7a8494};
    VoColor thumb{0xff666e7b};
    VoColor light{0xfffff2b4};
    VoColor text{0xffe4e3df};
    VoColor red{0xffff9c88};
    VoColor green{0xff9adba6};
    VoColor blue{0xff9cc4ff};

    // Quieter text is the same colour with less opacity, never a grey: its shadow would smear.
    std::uint8_t quietAlpha = 173;
    std::uint8_t disabledAlpha = 107;
    std::uint8_t iconAlpha = 220;
    std::uint8_t textShadow = 255; ///< in the text's opposite colour
};
