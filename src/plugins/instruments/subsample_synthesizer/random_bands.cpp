/*
 * Sets the offset, volume, shift and color of each band from its library group and random numbers.
 * Each band takes three numbers, in the order volume, shift, color, so the same numbers give the
 * same sound.
 */
#include "plugins/instruments/subsample_synthesizer/random_bands.h"

#include "core/rounding.h"

#include <algorithm>

void VoRandomizeBands(VoSubSampleGenerator& generator, const VoSubSampleLibrary& library,
                      VoBandDeviances deviances, VoRandom& random) {
    for (int i = 0; i < VoSubSampleLibrary::kGroupCount; ++i) {
        const VoSubSampleLibrary::Group& group = library.GetGroup(i);
        VoSubSampleBand& band = generator.bands[i];
        band.offset = group.offset;
        // With a deviance of 0.1, a remainder of 500 gives a volume of 0.95.
        band.volume = 1 - static_cast<double>(deviances.volume) * (random.NextInteger() % 1000) / 1000;
        const double relativeShift = (random.NextInteger() % 1000) * 0.002 - 1;
        // The upper limit keeps a shifted band within the spectrum.
        const int maxShift = VoSubSampleRecord::kSpectrumSize - (group.offset + group.width);
        band.offsetModification = std::min(
            VoTruncate<int>(relativeShift * static_cast<double>(deviances.offset) * group.offset), maxShift);
        // An empty group would give -1 here, so the limit is 0. The color may be fractional, which
        // blends two records.
        const double lastRecord = std::max(static_cast<double>(group.records.size()) - 1, 0.0);
        band.color = static_cast<float>((random.NextInteger() & 0x7FFF) * lastRecord / 0x7FFF);
    }
}
