#pragma once

#include "audio/envelope/envelope_computer.h"
#include "audio/library/audio_plugins_configuration.h"
#include "audio/plugin/voice.h"

/// Moves through a sample as a hand moves a record: forwards, backwards, at any pace, or not at all.
class VoScratchVoice final : public VoVoice {
public:
    /// The curves run over `length`, of which every frame takes `step`. The position goes from 0, where the
    /// sample begins, to 1, where it ends. Once the volume stays at 0 the voice is over, and the position's
    /// curve is drawn together to last no longer.
    VoScratchVoice(VoCachedSample sample, VoEnvelopeData volume, VoEnvelopeData position, double length,
                   double step, double gain);

    bool Render(VoChannels output) override;

private:
    void Move(VoChannels output);

    VoCachedSample sample_;
    VoEnvelopeComputer volume_;
    VoEnvelopeComputer position_; ///< in frames of the sample
    double step_;
    double frames_;     ///< that the voice lasts
    double played_ = 0; ///< of them
};
