#pragma once

#include "data/values/names.h"

/// Kinds of second-order filters.
enum class VoFilterType { kPeak, kLowShelf, kHighShelf, kLowPass, kHighPass, kBandPass, kNotch, kCount };

VoNameTable VoNamesOf(VoFilterType);
