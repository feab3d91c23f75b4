#pragma once

#include "audio/envelope/envelope_computer.h"
#include "audio/library/audio_plugins_configuration.h"
#include "audio/plugin/voice.h"

/// Plays a sample along a position curve: forwards or backwards, at any speed. This sounds like scratching a
/// record.
class VoScratchVoice final : public VoVoice {
public:
    /// `volume` and `position` are curves over `length` frames. Each frame of the output advances the voice
    /// by `step` frames along the curves. Positions are fractions of the sample's length. If the volume
    /// reaches 0 and stays there, the voice ends early, and the position curve is compressed to the shorter
    /// length.
    VoScratchVoice(VoCachedSample sample, VoEnvelopeData volume, VoEnvelopeData position, double length,
                   double step, double gain);

    bool Render(VoChannels output) override;

private:
    void RenderBlock(VoChannels output);

    VoCachedSample sample_;
    VoEnvelopeComputer volume_;
    VoEnvelopeComputer position_; ///< in frames of the sample
    double step_;
    double frameCount_; ///< length of the voice, in frames of the output
    double renderedFrames_ = 0;
};
