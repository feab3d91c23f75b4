#pragma once

#include "graphics/color.h"

/// The colors of a style. By default, they are dark grays and a warm accent color, which shows what the user
/// has set.
struct VoPalette {
    VoColor outline{0xff0b0c0f}; ///< outline of windows and menus
    VoColor sunken{0xff14171b};  ///< background of captions, sliders, edit fields, lists and pressed buttons
    VoColor window{0xff20242b};
    VoColor panel{0xff262b33};    ///< background of panels and menus
    VoColor raised{0xff373c4a};   ///< background of buttons, graphs and the current row; values of sliders
    VoColor hovered{0xff474d5d};  ///< background of hovered buttons, selected rows and checked boxes
    VoColor hairline{0xff3a414d}; ///< thin lines, and the frames of disabled controls
    VoColor frame{0xff7a8494};
    VoColor thumb{0xff666e7b};
    VoColor accent{0xfffff2b4};
    VoColor text{0xffe4e3df};
    VoColor red{0xffff9c88};
    VoColor green{0xff9adba6};
    VoColor blue{0xff9cc4ff};

    // The opacity of less important text, which has the same color as other text. Gray text would look
    // blurred, because its shadow would be gray, too.
    std::uint8_t dimmedAlpha = 173;
    std::uint8_t disabledAlpha = 107;
    std::uint8_t iconAlpha = 220;
    std::uint8_t textShadow = 255; ///< opacity of the shadow, whose color is the inverse of the text color
};
