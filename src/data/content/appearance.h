#pragma once

#include "data/values/names.h"

#include <cstdint>

// Fonts and colors of the host's style, which documents refer to by name, and the alignment of content.

enum class VoStdFont { kNormal, kBold, kItalic, kSmall, kLarge1, kLarge2, kLarge3, kCount };

enum class VoStdColor { kText, kShape, kHighlight, kLight, kDark, kRed, kGreen, kBlue, kCount };

/// The alignment of the content in a control: the horizontal value (0 center, 1 left, 2 right) plus four
/// times the vertical value (0 center, 1 top, 2 bottom).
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

VoNameTable VoGetNameTable(VoStdFont);
VoNameTable VoGetNameTable(VoStdColor);

/// Parses a text such as "left,top". An empty text means the center. Throws "Invalid VoAlignment identifier
/// to parse ({0})." if the text is unknown.
VoAlignment VoParseAlignment(const VoString& name);
