#pragma once

#include "data/values/names.h"

#include <cstdint>

// What documents and code ask of the host's style by name, and where contents lie.

enum class VoStdFont { kNormal, kBold, kItalic, kSmall, kLarge1, kLarge2, kLarge3, kCount };

enum class VoStdColor { kText, kShape, kHighlight, kLight, kDark, kRed, kGreen, kBlue, kCount };

/// Horizontal part (0 centre, 1 left, 2 right) and four times the vertical one (0 centre, 1 top, 2 bottom).
enum class VoAlignment : std::uint8_t {
    kCenter = 0,
    kLeftCenter = 1,
    kRightCenter = 2,
    kCenterTop = 4,
    kLeftTop = 5,
    kRightTop = 6,
    kCenterBottom = 8,
    kLeftBottom = 9,
    kRightBottom = 10,
};

VoNameTable VoNamesOf(VoStdFont);
VoNameTable VoNamesOf(VoStdColor);

/// Reads "left,top". An empty text is the centre, an unknown one raises "Invalid VoAlignment identifier to
/// parse ({0}).".
VoAlignment VoParseAlignment(const VoString& name);
