#pragma once

#include "data/xml/item.h"

/// Older settings hold half of every gain; newer ones say that they don't.
inline bool VoHoldsHalfGains(const VoXMLItem& settings) {
    return settings.GetInteger("halfgain", 1) != 0;
}

/// Brings the "gain" parameter of older settings up to date.
inline void VoDoubleOldGain(VoXMLItem& settings) {
    if (VoHoldsHalfGains(settings))
        settings.SetNumber("parametergain", 2.0 * settings.GetNumber("parametergain", 0.0));
}
