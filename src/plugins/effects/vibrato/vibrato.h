#pragma once

#include "audio/dsp/fade.h"
#include "audio/dsp/modulated_delay.h"
#include "audio/dsp/signal_generator.h"
#include "plugins/common/phase.h"

/// Raises and lowers the pitch by reading the sound from a delay whose length swings.
class VoVibrato {
public:
    static constexpr int kLargestSwing = 200;

    struct Settings {
        double step = 0.0;            ///< periods of the wave in a frame
        double phaseDifference = 0.0; ///< periods between neighbouring channels
        int swing = 1;                ///< frames to either side of the delay's middle
        std::shared_ptr<const VoWave> wave;

        bool operator==(const Settings&) const = default;
    };

    /// Makes the delay silent.
    void SetFormat(int channelCount, int sampleRate);
    /// Other settings than before fade in.
    void Process(const VoChannels& input, VoChannels output, const Settings& settings);
    /// Lets the wave go on without sound.
    void Skip(int frames, const Settings& settings);
    bool IsSilent() const { return now_.delay.IsSilent(0.0001f); }

private:
    struct Reader {
        void Process(const VoChannels& input, VoChannels output);

        Settings settings;
        VoPhase phase; ///< of the first channel
        VoModulatedDelay delay;
    };

    Reader now_, before_;
    VoFade fade_; ///< from `before_` to `now_`
};
