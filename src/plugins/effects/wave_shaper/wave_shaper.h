#pragma once

#include "audio/dsp/channels.h"
#include "audio/envelope/envelope_computer.h"

/// Bends every sample through a curve, the same for both signs.
class VoWaveShaper {
public:
    /// The curve leads from the square root of what comes in to that of what goes out.
    explicit VoWaveShaper(const VoEnvelopeData& curve) : curve_(curve) {}

    /// `depth` is the share of the bent sound.
    void Process(const VoChannels& input, VoChannels output, double depth) const;

private:
    VoEnvelopeComputer curve_;
};
