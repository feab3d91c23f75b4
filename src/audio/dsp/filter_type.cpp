#include "audio/dsp/filter_type.h"

namespace {

constexpr const char* kFilterTypeNames[] = {"Peak",     "LowShelf", "HighShelf", "LowPass",
                                            "HighPass", "BandPass", "Notch"};

} // namespace

VoNameTable VoNamesOf(VoFilterType) {
    return VoNamesFor<VoFilterType>(kFilterTypeNames);
}
