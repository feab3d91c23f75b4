#pragma once

#include "audio/dsp/two_pole.h"

/// A low-pass or high-pass with 12 dB an octave that emphasises its cut-off frequency: not at all with a
/// damping of 1, up to a whistle with 0.
class VoResonantFilter {
public:
    using State = VoTwoPole<double>::State;

    void DesignLowPass(double frequency, double damping, double sampleRate);
    void DesignHighPass(double frequency, double damping, double sampleRate);

    double Next(State& state, double sample) const {
        recursion_.Next(state, sample + kVoInaudible);
        return state.y1 += kVoInaudible;
    }
    /// `out` may be `in`.
    void Process(State& state, const float* in, float* out, int frames) const;

private:
    VoTwoPole<double> recursion_;
};
