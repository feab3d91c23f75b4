#pragma once

#include "audio/dsp/filter_type.h"
#include "audio/dsp/two_pole.h"

/// One band of an equalizer, designed by the formulas of the Audio EQ Cookbook.
class VoBiquadFilter {
public:
    using State = VoTwoPoleState<double>;

    /// `gain` is in dB and counts for peaks and shelves only. The larger `q`, the narrower the band. An
    /// unknown type raises "Invalid filter type." and leaves the filter as it was.
    void Design(VoFilterType type, double gain, double frequency, double sampleRate, double q);

    /// `Sample` is a number or a `VoSamplePair`.
    template <class Sample>
    Sample Next(VoTwoPoleState<Sample>& state, std::type_identity_t<Sample> sample) const {
        return recursion_.Next(state, sample);
    }
    /// `out` may be `in`. What rings on after the sound has ended becomes true silence once it is inaudible.
    void Process(State& state, const float* in, float* out, int frames) const;

    /// How many times louder a steady tone of that frequency gets.
    double MagnitudeAt(double frequency) const;

    const VoTwoPole& GetRecursion() const { return recursion_; }
    bool operator==(const VoBiquadFilter&) const = default;

private:
    VoTwoPole recursion_;
    double sampleRate_ = 1;
};
