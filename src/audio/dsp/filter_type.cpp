/*
 * Lists the filter type names in the order of the enumerators, with none for `kCount`.
 */
#include "audio/dsp/filter_type.h"

namespace {

constexpr const char* kFilterTypeNames[] = {"Peak",     "LowShelf", "HighShelf", "LowPass",
                                            "HighPass", "BandPass", "Notch"};

} // namespace

VoNameTable VoGetNameTable(VoFilterType) {
    return VoMakeNameTable<VoFilterType>(kFilterTypeNames);
}
