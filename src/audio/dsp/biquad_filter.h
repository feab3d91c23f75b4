#pragma once

#include "audio/dsp/filter_coefficients.h"
#include "audio/dsp/filter_type.h"

/// A biquad filter for one band of an equalizer. The formulas for its coefficients come from the Audio EQ
/// Cookbook.
class VoBiquadFilter {
public:
    using State = VoFilterState<double>;

    /// Computes the filter coefficients. `gain` is in dB and only affects peak and shelf filters. A larger
    /// `q` makes the band narrower. For an unknown type, throws "Invalid filter type." and leaves the filter
    /// unchanged.
    void Design(VoFilterType type, double gain, double frequency, double sampleRate, double q);

    /// Filters one sample of one channel (`double`) or of two channels (`VoSamplePair`).
    template <class Sample>
    Sample ProcessSample(VoFilterState<Sample>& state, std::type_identity_t<Sample> sample) const {
        return coefficients_.ProcessSample(state, sample);
    }
    /// Filters a block of one channel. `out` may be `in`. If the input is silent, the output becomes exactly
    /// 0 after the filter's tail has become inaudible.
    void Process(State& state, const float* in, float* out, int frames) const;

    /// Returns the linear gain at `frequency`, which is in Hz.
    double MagnitudeAt(double frequency) const;

    const VoFilterCoefficients& GetCoefficients() const { return coefficients_; }
    bool operator==(const VoBiquadFilter&) const = default;

private:
    VoFilterCoefficients coefficients_;
    double sampleRate_ = 1;
};
