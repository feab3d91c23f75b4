#pragma once

#include "plugins/common/modulation_plugin.h"

#include <array>

/// Makes every channel louder and softer, each at its own time.
class VoTremolo {
public:
    /// Periods a frame, and between neighbouring channels; the first channel goes on where it is.
    void SetRate(double step, double phaseDifference);
    void Process(const VoChannels& input, VoChannels output, const VoSignalGenerator& shape, double depth);
    void Skip(int frames);

private:
    std::array<VoPhase, kVoMaxChannels> phases_;
    double step_ = 0.0;
};
