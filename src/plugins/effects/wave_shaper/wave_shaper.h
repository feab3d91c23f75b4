#pragma once

#include "audio/dsp/channels.h"
#include "audio/envelope/envelope_computer.h"

/// Distorts sound by mapping every sample through a curve, which is the same for positive and negative
/// samples.
class VoWaveShaper {
public:
    /// `curve` maps the square root of the input amplitude to the square root of the output amplitude.
    explicit VoWaveShaper(const VoEnvelopeData& curve) : curve_(curve) {}

    /// Processes a block. `depth` is the mix ratio of the distorted sound, from 0 to 1.
    void Process(const VoChannels& input, VoChannels output, double depth) const;

private:
    VoEnvelopeComputer curve_;
};
