#pragma once

#include "audio/dsp/two_pole.h"
#include "data/values/enumerations.h"

/// One band of an equalizer. Robert Bristow-Johnson's cookbook gives the coefficients.
template <class Real>
class VoBiquad {
public:
    using State = typename VoTwoPole<Real>::State;

    /// `gain` is in dB and counts for peaks and shelves only. The larger `q`, the narrower the band. An
    /// unknown type raises "Invalid filter type." and leaves the filter as it was.
    void Design(VoFilterType type, Real gain, Real frequency, Real sampleRate, Real q);

    /// `out` may be `in`. What rings on after the sound has ended becomes true silence once it is inaudible.
    void Process(State& state, const float* in, float* out, int frames) const;

    /// How many times louder a steady tone of that frequency gets.
    double MagnitudeAt(double frequency) const;

private:
    VoTwoPole<Real> recursion_;
    Real sampleRate_ = 1;
};

using VoBiquadFilter = VoBiquad<double>;
/// Half the work, but a hum of rounding errors around -80 dB at the lowest frequencies: good for control
/// signals.
using VoBiquadFilterFloat = VoBiquad<float>;
