#pragma once

#include "audio/dsp/channels.h"
#include "audio/dsp/signal_generator.h"
#include "plugins/common/phase.h"

/// Multiplies the sound by waves that are fast enough to be heard.
class VoRingModulator {
public:
    struct Oscillator {
        void Read(int channel, double* waves, int frames) const {
            phase.Read(*wave, channel * phaseDifference, waves, frames);
        }

        const VoWave* wave = nullptr;
        VoPhase phase;
        bool isOn = false; ///< else it stands still
        double depth = 0.0;
        double phaseDifference = 0.0; ///< periods between neighbouring channels
    };

    Oscillator oscillators[2];

    /// Multiplies by one oscillator after the other, or by their sum when both are on and `isSum` is set.
    void Process(const VoChannels& input, VoChannels output, bool isSum);
};
