#pragma once

#include "audio/dsp/two_pole.h"

/// A low-pass or high-pass with 12 dB an octave that emphasises its cut-off frequency: not at all with a
/// damping of 1, up to a whistle with 0.
class VoResonantFilter {
public:
    using State = VoTwoPoleState<double>;

    void DesignLowPass(double frequency, double damping, double sampleRate);
    void DesignHighPass(double frequency, double damping, double sampleRate);

    /// `Sample` is a double or a `VoSamplePair`. `VoFilterChannels` filters whole blocks.
    template <class Sample>
    Sample Next(VoTwoPoleState<Sample>& state, std::type_identity_t<Sample> sample) const {
        return recursion_.Next(state, sample);
    }

    const VoTwoPole& GetRecursion() const { return recursion_; }
    bool operator==(const VoResonantFilter&) const = default;

private:
    VoTwoPole recursion_;
};
