#pragma once

#include "data/values/names.h"

/// The filter types that `VoBiquadFilter` supports.
enum class VoFilterType { kPeak, kLowShelf, kHighShelf, kLowPass, kHighPass, kBandPass, kNotch, kCount };

VoNameTable VoGetNameTable(VoFilterType);
