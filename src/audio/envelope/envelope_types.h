#pragma once

#include "data/values/names.h"

/// The shape of the curve from one envelope point to the next.
enum class VoEnvelopeType { kMode1, kMode2, kMode3, kFree1, kSmooth1, kCount };

/// The shape of a rounded corner at an envelope point.
enum class VoEnvelopeSmoothingType { kMode1, kMode2, kCount };

VoNameTable VoGetNameTable(VoEnvelopeType);
VoNameTable VoGetNameTable(VoEnvelopeSmoothingType);
