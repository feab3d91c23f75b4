#pragma once

#include "audio/dsp/crossfade.h"
#include "audio/dsp/modulated_delay.h"
#include "audio/dsp/signal_generator.h"
#include "plugins/common/oscillator_phase.h"

/// Raises and lowers the pitch by reading the sound from a delay line whose delay changes periodically.
class VoVibrato {
public:
    static constexpr int kMaxDepth = 200;

    struct Settings {
        double phaseStep = 0.0;       ///< periods of the wave per frame
        double phaseDifference = 0.0; ///< phase difference between neighboring channels, in periods
        int depth = 1;                ///< maximum deviation from the mean delay, in frames
        std::shared_ptr<const VoWavetable> wave;

        bool operator==(const Settings&) const = default;
    };

    /// Sets the number of channels and the sample rate in Hz, and clears the delay line.
    void SetFormat(int channelCount, int sampleRate);
    /// Processes a block. If the settings have changed since the previous block, crossfades to them.
    void Process(const VoChannels& input, VoChannels output, const Settings& settings);
    /// Advances the modulation wave without processing sound.
    void Skip(int frames, const Settings& settings);
    bool IsSilent() const { return current_.delay.IsSilent(0.0001f); }

private:
    struct DelayReader {
        void Process(const VoChannels& input, VoChannels output);

        Settings settings;
        VoOscillatorPhase phase; ///< phase of the first channel
        VoModulatedDelay delay;
    };

    DelayReader current_, previous_;
    VoCrossfade crossfade_;
};
