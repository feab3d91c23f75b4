#pragma once

#include "audio/dsp/signal_generator.h"

#include <cmath>

/// The phase of an oscillator, in periods.
class VoOscillatorPhase {
public:
    /// Sets the number of periods per frame. The current phase doesn't change.
    void SetPhaseStep(double step) { phaseStep_ = step - std::trunc(step); }
    double GetPhaseAfter(int frames) const { return phase_ + frames * phaseStep_; }
    void Advance(int frames) {
        phase_ = GetPhaseAfter(frames);
        phase_ -= std::trunc(phase_);
    }
    /// Writes the values of a wave for the next frames. The phase is shifted by `phaseOffset` periods.
    void RenderWave(const VoWavetable& wave, double phaseOffset, double* out, int frames) const {
        const double begin = phase_ + phaseOffset;
        wave.Render(out, frames, begin - std::floor(begin), phaseStep_);
    }

private:
    double phase_ = 0.0;
    double phaseStep_ = 0.0;
};
