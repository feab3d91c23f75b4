#pragma once

#include "audio/samples/subsample_generator.h"
#include "core/random.h"

/// How far random bands may be from the plain sound of a library, each from 0 to 1.
struct VoBandDeviances {
    float volume = 0.1F;
    float offset = 0;
};

/// Puts the bands where the library has them, each with another of its subsamples, some softer and some moved
/// a little.
void VoRandomizeBands(VoSubSampleGenerator& generator, const VoSubSampleLibrary& library,
                      VoBandDeviances deviances, VoRandom& random);
