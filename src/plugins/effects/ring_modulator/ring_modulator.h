#pragma once

#include "plugins/common/modulation_plugin.h"

#include <array>

/// Multiplies the sound by waves that are heard themselves, which gives it the pitches of bells and robots.
class VoRingModulator {
public:
    static constexpr int kOscillators = 2;

    struct Oscillator {
        bool isOn = false;
        double depth = 0.0;
        double phaseDifference = 0.0; ///< periods between neighbouring channels
        const VoSignalGenerator* shape = nullptr;
    };
    using Oscillators = std::array<Oscillator, kOscillators>;

    /// Periods a frame.
    void SetPhaseStep(int oscillator, double step) {
        voices_[static_cast<std::size_t>(oscillator)].step = step;
    }
    /// The sound is multiplied by one oscillator after the other, or by their sum when both are on and
    /// `isSum` is set. An oscillator that is off stands still.
    void Process(const VoChannels& input, VoChannels output, const Oscillators& oscillators, bool isSum);
    void Skip(int frames);

private:
    struct Voice {
        VoPhase phase;
        double step = 0.0;
    };

    std::array<Voice, kOscillators> voices_;
};
