#pragma once

#include "audio/dsp/sample_buffer.h"
#include "audio/samples/subsample_library.h"
#include "data/xml/item.h"

/// The settings of one band of the spectrum. Each band has its own group of subsamples in the library: sounds
/// that only contain this band.
struct VoSubSampleBand {
    /// The index of the subsample. A fraction blends two neighboring subsamples.
    float color = 0;
    /// The index of the band's first float in the spectrum. `offsetModification` is added to `offset`, and
    /// moves the band to other frequencies.
    int offset = 0;
    int offsetModification = 0;
    double volume = 1;
};

/// A generator that mixes a sound from the ten bands of a subsample library.
struct VoSubSampleGenerator {
    std::array<VoSubSampleBand, VoSubSampleLibrary::kGroupCount> bands;

    /// Replaces `sound` by a new sound with a peak level of 1. The new sound has at least as many channels as
    /// the old one.
    ///
    /// `spread` makes the channels different: from channel to channel, it shifts the mix ratio between the
    /// two subsamples of each band. Neighboring bands are shifted in opposite directions.
    ///
    /// If the library has no subsample for the `color` of a band, the color is clamped, also in `bands`.
    void Render(VoSubSampleLibrary& library, VoSampleBuffer& sound, float spread);

    void Save(VoXMLItem& settings) const;
    /// Loads the settings. Bands and values that are missing in the settings stay unchanged.
    void Load(const VoXMLItem& settings);
};
