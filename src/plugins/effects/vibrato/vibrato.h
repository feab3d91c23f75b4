#pragma once

#include "audio/dsp/modulated_delay.h"
#include "audio/dsp/signal_generator.h"
#include "plugins/common/phase.h"

/// Raises and lowers the pitch by reading the sound from a delay whose length swings.
class VoVibrato {
public:
    static constexpr int kLargestSwing = 200;

    VoPhase phase;
    double phaseDifference = 0.0; ///< periods between neighbouring channels
    int swing = 1;                ///< frames to either side of the delay's middle

    void SetChannelCount(int channelCount) { delay_.SetChannelCount(channelCount); }
    void Process(const VoChannels& input, VoChannels output, const VoSignalGenerator& shape);
    bool IsSilent() const { return delay_.IsSilent(0.0001f); }

private:
    VoModulatedDelay delay_;
};
