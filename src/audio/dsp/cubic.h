#pragma once

#include "audio/dsp/parts.h"

/// Up to `kVoPartFrames` places between the samples of a sound, where several channels are read at once.
/// Everything that isn't played at its own rate is read so: by the Catmull-Rom curve through the four samples
/// around each place.
class VoPlaces {
public:
    /// `way` leads from a sample to the next, from 0 to 1.
    void Set(int index, int sample, double way) {
        samples_[index] = sample;
        ways_[index] = static_cast<float>(way);
    }

    /// Reads a channel at the first `count` places, of which there is at least one. The sample before each
    /// place, and two behind it, count too.
    void Read(const float* channel, float* out, int count) const;

private:
    int samples_[kVoPartFrames];
    float ways_[kVoPartFrames];
};
