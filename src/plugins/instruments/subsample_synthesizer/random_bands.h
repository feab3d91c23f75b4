#pragma once

#include "audio/samples/subsample_generator.h"
#include "core/random.h"

/// The limits for random changes of a frequency band. Both values are from 0 to 1.
struct VoBandDeviances {
    float volume = 0.1F; ///< maximum reduction of the volume
    float offset = 0;    ///< maximum shift within the spectrum, as a fraction of the band's frequency
};

/// Selects a random subsample of the library for each band, and moves the band to the position in the
/// spectrum that the library specifies. Then changes the volume and the position of the band randomly, within
/// the limits of `deviances`.
void VoRandomizeBands(VoSubSampleGenerator& generator, const VoSubSampleLibrary& library,
                      VoBandDeviances deviances, VoRandom& random);
