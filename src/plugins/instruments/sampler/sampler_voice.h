#pragma once

#include "audio/plugin/voice.h"
#include "audio/samples/render.h"
#include "plugins/common/playhead.h"

#include <memory>

/// Plays a sample once, from the playhead to the end. If the instrument loads another sample, the voice
/// continues to play the old sample.
class VoSamplerVoice final : public VoVoice {
public:
    VoSamplerVoice(std::shared_ptr<const VoSampleBuffer> sound, VoPlayhead playhead, float gain)
        : sound_(std::move(sound)), playhead_(std::move(playhead)), gain_(gain) {}

    bool Render(VoChannels output) override {
        VoRenderSampleToChannels(output, *sound_, playhead_.GetPosition(), playhead_.GetStep(), gain_, 0,
                                 playhead_.GetEnvelope());
        return playhead_.Advance(output.GetLength()) && sound_->GetLength() > 0;
    }

private:
    std::shared_ptr<const VoSampleBuffer> sound_;
    VoPlayhead playhead_;
    float gain_;
};
