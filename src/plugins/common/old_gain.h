#pragma once

#include "data/xml/item.h"

/// Returns whether the settings contain only half of each gain. This is the case for older settings, which
/// have no "halfgain" attribute.
inline bool VoHasHalvedGains(const VoXMLItem& settings) {
    return settings.GetInteger("halfgain", 1) != 0;
}

/// Doubles the "gain" parameter of older settings, which contain only half of it.
inline void VoConvertOldGain(VoXMLItem& settings) {
    if (VoHasHalvedGains(settings))
        settings.SetNumber("parametergain", 2.0 * settings.GetNumber("parametergain", 0.0));
}
