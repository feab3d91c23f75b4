#pragma once

#include <cmath>

/// An oscillator's place in its wave, in periods.
class VoPhase {
public:
    /// Periods a frame. The oscillator goes on from where it is.
    void SetStep(double step) { step_ = step; }
    /// So many frames from now.
    double GetAfter(int frames) const { return place_ + frames * step_; }
    void Advance(int frames) {
        place_ = GetAfter(frames);
        place_ -= std::trunc(place_);
    }

private:
    double place_ = 0.0;
    double step_ = 0.0;
};
