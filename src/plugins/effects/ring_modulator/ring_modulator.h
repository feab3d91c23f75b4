#pragma once

#include "audio/dsp/channels.h"
#include "audio/dsp/signal_generator.h"
#include "plugins/common/oscillator_phase.h"

/// Multiplies sound by one or two waves with audible frequencies.
class VoRingModulator {
public:
    struct Oscillator {
        void ReadWave(int channel, double* waves, int frames) const {
            phase.RenderWave(*wave, channel * phaseDifference, waves, frames);
        }

        const VoWavetable* wave = nullptr;
        VoOscillatorPhase phase;
        bool isOn = false; ///< while the oscillator is off, `Process` doesn't advance its phase
        double depth = 0.0;
        double phaseDifference = 0.0; ///< phase difference between neighboring channels, in periods
    };

    Oscillator oscillators[2];

    /// Multiplies the sound by the wave of each oscillator that is on. If both are on and `addsOscillators`
    /// is true, multiplies the sound by the sum of the two waves instead.
    void Process(const VoChannels& input, VoChannels output, bool addsOscillators);
};
