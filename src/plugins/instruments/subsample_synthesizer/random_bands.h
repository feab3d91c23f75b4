#pragma once

#include "audio/samples/subsample_generator.h"
#include "core/random.h"

/// The limits for random changes of a band. Both values are from 0 to 1.
struct VoBandDeviances {
    float volume = 0.1F; ///< maximum reduction of the volume
    float offset = 0;    ///< maximum shift within the spectrum, as a fraction of the band's frequency
};

/// Moves each band to its position in the library and selects a random subsample for it. Then changes the
/// volume and the offset of the band randomly, within the limits of `deviances`.
void VoRandomizeBands(VoSubSampleGenerator& generator, const VoSubSampleLibrary& library,
                      VoBandDeviances deviances, VoRandom& random);
