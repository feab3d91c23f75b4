#pragma once

#include "audio/dsp/signal_generator.h"

#include <cmath>

/// An oscillator's place in its wave, in periods.
class VoPhase {
public:
    /// Periods a frame. The oscillator goes on from where it is.
    void SetStep(double step) { step_ = step - std::trunc(step); }
    /// So many frames from now.
    double GetAfter(int frames) const { return place_ + frames * step_; }
    void Advance(int frames) {
        place_ = GetAfter(frames);
        place_ -= std::trunc(place_);
    }
    /// Writes what the wave will be in the next frames, `ahead` periods further on.
    void Read(const VoWave& wave, double ahead, double* waves, int frames) const {
        const double begin = place_ + ahead;
        wave.Fill(waves, frames, begin - std::floor(begin), step_);
    }

private:
    double place_ = 0.0;
    double step_ = 0.0;
};
