#pragma once

#include "audio/dsp/fade.h"
#include "audio/plugin/voice.h"
#include "audio/samples/render.h"
#include "core/rounding.h"
#include "plugins/common/playhead.h"

#include <algorithm>
#include <memory>
#include <utility>

/// Plays the instrument's sound once, and fades into each other one that takes its place meanwhile.
class VoSubSampleVoice final : public VoVoice {
public:
    /// `live` is the instrument's, and empty when it has no sound.
    VoSubSampleVoice(const std::shared_ptr<const VoSampleBuffer>& live, VoPlayhead playhead, float gain,
                     int sampleRate)
        : live_(live), sound_(live), playhead_(std::move(playhead)), gain_(gain),
          fadeFrames_(VoFade::GetFrames(sampleRate)), length_(live->GetLength()), fade_(sampleRate) {}

    bool Render(VoChannels output) override {
        const auto exchange = [&] {
            if (sound_ == live_)
                return;
            before_ = std::exchange(sound_, live_);
            fade_.StartSettled();
        };
        const auto fade = [&](int begin, int end) {
            const VoChannels part = output.GetPart(begin, end - begin);
            const VoLocalBlock<kVoPartFrames> old(part.GetChannelCount(), part.GetLength());
            Play(*before_, begin, old);
            Play(*sound_, begin, part);
            fade_.Mix(old, part);
        };
        const auto play = [&](int begin, int end) {
            Play(*sound_, begin, output.GetPart(begin, end - begin));
        };
        fade_.Walk(output.GetLength(), exchange, fade, play);
        return playhead_.Advance(output.GetLength()) && (sound_->GetLength() > 0 || !fade_.IsOver());
    }

private:
    void Play(const VoSampleBuffer& sound, int begin, VoChannels part) const {
        VoRenderSampleToChannels(part, sound, playhead_.GetPosition() + begin * playhead_.GetStep(),
                                 playhead_.GetStep(), gain_, 0, playhead_.GetEnvelope());
        if (sound.GetLength() <= length_)
            return;
        // The note is as long as its first sound. This one would be cut off there.
        const double left = (length_ - playhead_.GetPosition()) / playhead_.GetStep() - begin;
        const int end = std::clamp(VoTruncate<int>(left), 0, part.GetLength() + fadeFrames_);
        part.Fade(end - fadeFrames_, 1, end, 0);
        if (end < part.GetLength())
            part.GetPart(end, part.GetLength() - end).Clear();
    }

    const std::shared_ptr<const VoSampleBuffer>& live_;
    std::shared_ptr<const VoSampleBuffer> sound_, before_;
    VoPlayhead playhead_;
    float gain_;
    int fadeFrames_, length_;
    VoFade fade_; ///< from the sound `before_` to `sound_`
};
