#pragma once

#include "audio/dsp/modulated_delay.h"
#include "plugins/common/modulation_plugin.h"

/// Raises and lowers the pitch by reading the sound from a delay whose length swings.
class VoVibrato {
public:
    void SetChannelCount(int channelCount) { delay_.SetChannelCount(channelCount); }
    /// Periods a frame, and between neighbouring channels. The delay swings by so many frames, up to 200.
    void SetSwing(double step, double phaseDifference, int frames);
    int GetSwing() const { return swing_; }

    void Process(const VoChannels& input, VoChannels output, const VoSignalGenerator& shape);
    void Skip(int frames) { phase_.Advance(frames * step_); }
    bool IsSilent() const { return delay_.IsSilent(0.0001f); }

private:
    VoModulatedDelay delay_;
    VoPhase phase_;
    double step_ = 0.0;
    double phaseDifference_ = 0.0;
    int swing_ = 1;
};
