#pragma once

#include "audio/dsp/sample_buffer.h"
#include "audio/samples/subsample_library.h"
#include "data/xml/item.h"

/// What one group of a library adds to the sound.
struct VoSubSampleBand {
    /// Which subsample; between two whole numbers both are heard.
    float colour = 0;
    /// The band is added to the spectrum at the sum of both, which count its floats.
    int offset = 0;
    int offsetModification = 0;
    double volume = 1;
};

/// Mixes a sound out of the ten bands of a subsample library.
struct VoSubSampleGenerator {
    std::array<VoSubSampleBand, VoSubSampleLibrary::kGroupCount> bands;

    /// Replaces `sound`, which keeps its channels when the subsamples have fewer, by one whose peak is 1.
    /// Each channel is `spread` further between the subsamples than the one before, odd bands one way and
    /// even bands the other. Colours that the library doesn't have become the nearest that it has.
    void Render(VoSubSampleLibrary& library, VoSampleBuffer& sound, float spread);

    void Save(VoXMLItem& settings) const;
    /// Bands and fields that the settings lack stay as they are.
    void Load(const VoXMLItem& settings);
};
