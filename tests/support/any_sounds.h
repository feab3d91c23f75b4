#pragma once

#include "support/any_host.h"
#include "support/instrument_test.h"
#include "tests/audio/samples/multisample_file.h"
#include "tests/audio/samples/subsample_file.h"

/// Short sounds for all instruments, in place of those that our host makes.
inline void AddAnySounds(const SoundFolder& folder) {
    folder.AddSample("Samples/string.wav", VoChannels(Noise(2, 30000).GetChannels(), 2, 30000));
    SubSampleFile spectra;
    for (int group = 0; group < 10; ++group)
        for (int record = 0; record < 3; ++record)
            spectra.AddRecord(group, static_cast<float>(record - 1), 30000, 1 + record);
    folder.AddFile("SubSampleLibraries/strings.kdSubSampleLib", spectra.GetContent());
    MultiSampleFile recordings(3);
    for (const int group : {1, 1, 2, 2}) // the soft ones are longer than what is there at once
        recordings.AddSample(group, group == 1 ? 5000 : 1000, 20 * group);
    folder.AddFile("MultiSamples/strings.kdMultiSample", ContentOf(*recordings.Make()));
}
