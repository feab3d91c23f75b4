#pragma once

#include "audio/plugin/voice.h"
#include "audio/samples/render.h"
#include "plugins/common/playhead.h"

#include <memory>

/// Plays a sound once, from the playhead to the end.
class VoSoundVoice final : public VoVoice {
public:
    VoSoundVoice(std::shared_ptr<const VoSampleBuffer> sound, VoPlayhead playhead, float gain)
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
