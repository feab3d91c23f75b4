/*
 * Pairs the two envelope enumerations with arrays of their names. Each array has one entry per
 * enumerator before kCount, in the same order, so both must change together.
 */
#include "audio/envelope/envelope_types.h"

namespace {

constexpr const char* kEnvelopeTypeNames[] = {"Mode 1", "Mode 2", "Mode 3", "Free 1", "Smooth 1"};

constexpr const char* kEnvelopeSmoothingTypeNames[] = {"Mode 1", "Mode 2"};

} // namespace

VoNameTable VoGetNameTable(VoEnvelopeType) {
    return VoMakeNameTable<VoEnvelopeType>(kEnvelopeTypeNames);
}

VoNameTable VoGetNameTable(VoEnvelopeSmoothingType) {
    return VoMakeNameTable<VoEnvelopeSmoothingType>(kEnvelopeSmoothingTypeNames);
}
