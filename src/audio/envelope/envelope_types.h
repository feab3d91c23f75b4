#pragma once

#include "data/values/names.h"

/// The curve from one envelope point to the next.
enum class VoEnvelopeType { kMode1, kMode2, kMode3, kFree1, kSmooth1, kCount };

/// How the corner at an envelope point is rounded.
enum class VoEnvelopeSmoothingType { kMode1, kMode2, kCount };

VoNameTable VoNamesOf(VoEnvelopeType);
VoNameTable VoNamesOf(VoEnvelopeSmoothingType);
