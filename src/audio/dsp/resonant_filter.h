#pragma once

#include "audio/dsp/filter_coefficients.h"

/// A low-pass or high-pass filter with a slope of 12 dB per octave and a resonance at its cutoff frequency. A
/// damping of 1 gives no resonance. A damping of 0 gives the strongest resonance, which sounds like a
/// whistle.
class VoResonantFilter {
public:
    using State = VoFilterState<double>;

    void DesignLowPass(double frequency, double damping, double sampleRate);
    void DesignHighPass(double frequency, double damping, double sampleRate);

    /// Filters one sample of one channel (`double`) or of two channels (`VoSamplePair`). Use
    /// `VoFilterChannels` for whole blocks.
    template <class Sample>
    Sample ProcessSample(VoFilterState<Sample>& state, std::type_identity_t<Sample> sample) const {
        return coefficients_.ProcessSample(state, sample);
    }

    const VoFilterCoefficients& GetCoefficients() const { return coefficients_; }
    bool operator==(const VoResonantFilter&) const = default;

private:
    VoFilterCoefficients coefficients_;
};
