#pragma once

#include "audio/dsp/crossfade.h"
#include "audio/plugin/voice.h"
#include "audio/samples/render.h"
#include "core/rounding.h"
#include "plugins/common/playhead.h"

#include <algorithm>
#include <memory>
#include <utility>

/// Plays the sound of the instrument once. If the instrument gets a new sound during the note, crossfades to
/// it.
class VoSubSampleVoice final : public VoVoice {
public:
    /// `instrumentSound` is a reference to the instrument's pointer, so that the voice notices a new sound.
    /// The pointer must never be null, but the sound may be empty.
    VoSubSampleVoice(const std::shared_ptr<const VoSampleBuffer>& instrumentSound, VoPlayhead playhead,
                     float gain, int sampleRate)
        : instrumentSound_(instrumentSound), currentSound_(instrumentSound), playhead_(std::move(playhead)),
          gain_(gain), fadeFrames_(VoCrossfade::GetDefaultLength(sampleRate)),
          noteLength_(instrumentSound->GetLength()), crossfade_(sampleRate) {}

    bool Render(VoChannels output) override {
        const auto applyChanges = [&] {
            if (currentSound_ == instrumentSound_)
                return;
            previousSound_ = std::exchange(currentSound_, instrumentSound_);
            crossfade_.StartImmediately();
        };
        const auto processFading = [&](int begin, int end) {
            const VoChannels block = output.GetBlock(begin, end - begin);
            const VoLocalBlock<kVoMaxBlockFrames> previousBlock(block.GetChannelCount(), block.GetLength());
            RenderSound(*previousSound_, begin, previousBlock);
            RenderSound(*currentSound_, begin, block);
            crossfade_.Mix(previousBlock, block);
        };
        const auto processNew = [&](int begin, int end) {
            RenderSound(*currentSound_, begin, output.GetBlock(begin, end - begin));
        };
        crossfade_.ProcessSegments(output.GetLength(), applyChanges, processFading, processNew);
        return playhead_.Advance(output.GetLength()) &&
               (currentSound_->GetLength() > 0 || !crossfade_.IsOver());
    }

private:
    void RenderSound(const VoSampleBuffer& sound, int begin, VoChannels output) const {
        VoRenderSampleToChannels(output, sound, playhead_.GetPosition() + begin * playhead_.GetStep(),
                                 playhead_.GetStep(), gain_, 0, playhead_.GetEnvelope());
        if (sound.GetLength() <= noteLength_)
            return;
        // The first sound determines the length of the note. A later sound may be longer. Fade it out,
        // because it would otherwise end abruptly.
        const double framesToNoteEnd = (noteLength_ - playhead_.GetPosition()) / playhead_.GetStep() - begin;
        const int end = std::clamp(VoTruncate<int>(framesToNoteEnd), 0, output.GetLength() + fadeFrames_);
        output.Fade(end - fadeFrames_, 1, end, 0);
        if (end < output.GetLength())
            output.GetBlock(end, output.GetLength() - end).Clear();
    }

    const std::shared_ptr<const VoSampleBuffer>& instrumentSound_;
    std::shared_ptr<const VoSampleBuffer> currentSound_, previousSound_;
    VoPlayhead playhead_;
    float gain_;
    int fadeFrames_, noteLength_;
    VoCrossfade crossfade_;
};
