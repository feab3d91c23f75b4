#pragma once

#include "support/instrument_test.h"
#include "support/random_host.h"
#include "tests/audio/samples/multisample_file.h"
#include "tests/audio/samples/subsample_file.h"

/// Adds short sounds for all instruments. The library uses them instead of the host's sounds.
inline void AddTestSounds(const SoundFolder& folder) {
    folder.AddSample("Samples/string.wav", VoChannels(Noise(2, 30000).GetChannels(), 2, 30000));
    SubSampleFile spectra;
    for (int group = 0; group < 10; ++group)
        for (int record = 0; record < 3; ++record)
            spectra.AddRecord(group, static_cast<float>(record - 1), 30000, 1 + record);
    folder.AddFile("SubSampleLibraries/strings.kdSubSampleLib", spectra.GetContent());
    MultiSampleFile recordings(3);
    for (const int group : {1, 1, 2, 2}) // recordings of group 1 are longer than the part that is preloaded
        recordings.AddSample(group, group == 1 ? 5000 : 1000, 20 * group);
    folder.AddFile("MultiSamples/strings.kdMultiSample", GetStreamText(*recordings.Make()));
}
