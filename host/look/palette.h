#pragma once

#include "graphics/color.h"

/// The colours of the host's look: a slate in a dark room, on which what the user has set is written in one
/// warm light.
namespace VoPalette {

inline constexpr VoColor kOutline(0xff0b0c0f); ///< of windows and menus
inline constexpr VoColor kWell(0xff14171b);    ///< captions, trackers, edits, lists; what is pressed
inline constexpr VoColor kWindow(0xff20242b);
inline constexpr VoColor kPanel(0xff262b33);    ///< menus, too
inline constexpr VoColor kRaised(0xff373c4a);   ///< buttons, areas of values, marked rows, grounds of graphs
inline constexpr VoColor kHovered(0xff474d5d);  ///< selected rows and texts, ticked boxes, too
inline constexpr VoColor kHairline(0xff3a414d); ///< frames of what is disabled, too
inline constexpr VoColor kFrame(0xff7a8494);
inline constexpr VoColor kThumb(0xff666e7b);
inline constexpr VoColor kLight(0xfffff2b4);
inline constexpr VoColor kText(0xffe4e3df);
inline constexpr VoColor kRed(0xffff9c88);
inline constexpr VoColor kGreen(0xff9adba6);
inline constexpr VoColor kBlue(0xff9cc4ff);

// Quieter text is the same colour with less opacity, never a grey: its shadow would smear.
inline constexpr std::uint8_t kQuiet = 173;
inline constexpr std::uint8_t kDisabled = 107;
inline constexpr std::uint8_t kIcon = 220;

} // namespace VoPalette
