#include "plugins/instruments/subsample_synthesizer/random_bands.h"

#include "core/rounding.h"

#include <algorithm>

void VoRandomizeBands(VoSubSampleGenerator& generator, const VoSubSampleLibrary& library,
                      VoBandDeviances deviances, VoRandom& random) {
    for (int i = 0; i < VoSubSampleLibrary::kGroupCount; ++i) {
        const VoSubSampleLibrary::Group& group = library.GetGroup(i);
        VoSubSampleBand& band = generator.bands[i];
        band.offset = group.column;
        band.volume = 1 - static_cast<double>(deviances.volume) * (random.Draw() % 1000) / 1000;
        const double move = (random.Draw() % 1000) * 0.002 - 1;
        const int highest = VoSubSampleRecord::kSpectrumSize - (group.column + group.width);
        band.offsetModification =
            std::min(VoTruncate<int>(move * static_cast<double>(deviances.offset) * group.column), highest);
        const double last = std::max(static_cast<double>(group.records.size()) - 1, 0.0);
        band.colour = static_cast<float>((random.Draw() & 0x7FFF) * last / 0x7FFF);
    }
}
