/*
 * Picks the velocity layer for a loudness and renders one note from it. Each call of `Render`
 * first checks whether the whole recording has arrived, then adds up the tracks, and only then
 * moves the playhead. Two independent fades can overlap: one per track, when it is enabled or
 * disabled, and one shared by all tracks, from the preloaded start to the whole recording.
 */
#include "plugins/instruments/multisampler/multisample_voice.h"

#include "audio/dsp/crossfade.h"
#include "audio/dsp/vector_ops.h"
#include "audio/samples/render.h"

#include <algorithm>
#include <cstdlib>

namespace {

/// Adds `block` to the output, with a gain that changes linearly from `startGain` to `endGain`.
void AddWithFade(VoChannels block, double startGain, double endGain, VoChannels output) {
    // This scales the samples of `block` itself, so callers pass a temporary block.
    block.Fade(0, startGain, block.GetLength(), endGain);
    for (int channel = 0; channel < output.GetChannelCount(); ++channel)
        VoVectorScaleAdd(output[channel], block[channel], block.GetLength(), 1);
}

} // namespace

// `layers` must not be empty. The negated comparison also returns the first layer if `rms` is NaN.
const VoMultiSample::VelocityLayer& VoFindVelocityLayer(std::span<const VoMultiSample::VelocityLayer> layers,
                                                        double rms) {
    // The binary search below requires that the first layer is softer than `rms`, and that the last layer
    // isn't. These checks ensure both conditions, even if the layers of a file aren't sorted.
    if (!(layers.front().rms < rms))
        return layers.front();
    if (layers.back().rms <= rms)
        return layers.back();
    // The loop keeps `layers[below].rms < rms <= layers[above].rms`. Example: for the layers 0.1,
    // 0.3, 0.5, 0.9 and the value 0.4, `middle` is 1, then 2, and the layer with 0.5 is returned.
    std::size_t below = 0;
    std::size_t above = layers.size() - 1;
    while (above - below > 1) {
        const std::size_t middle = (below + above) / 2;
        (layers[middle].rms < rms ? below : above) = middle;
    }
    return layers[above];
}

// `record_` refers to an element of the multisample, which `multisample_` keeps alive. That member
// must be declared first, because the parameter has been moved from by the time `record_` is
// initialized.
VoMultiSampleVoice::VoMultiSampleVoice(std::shared_ptr<const VoMultiSample> multisample, int recordIndex,
                                       VoPlayhead playhead, double gain,
                                       std::shared_ptr<const VoTrackMix> mix, int sampleRate)
    : multisample_(std::move(multisample)), record_(multisample_->GetRecords()[recordIndex]),
      playhead_(std::move(playhead)), mix_(std::move(mix)),
      fadeFrames_(VoCrossfade::GetDefaultLength(sampleRate)), playsWholeRecord_(record_.IsLoaded()) {
    constexpr double kMaxVolume = 1000.0; // protects against damaged files and settings
    for (std::size_t track = 0; track < gains_.size(); ++track) {
        const double volume = std::clamp(mix_->tracks[track].volume, -kMaxVolume, kMaxVolume);
        gains_[track] = static_cast<float>(volume * gain);
        pans_[track] = static_cast<float>(std::clamp(mix_->tracks[track].pan, -1.0, 1.0));
        // Each track starts at one end of its fade, so the start of a note isn't faded.
        fadePositions_[track] = mix_->IsAudible(static_cast<int>(track)) ? fadeFrames_ : 0;
    }
}

bool VoMultiSampleVoice::Render(VoChannels output) {
    output.Clear();
    SwitchToWholeRecordIfLoaded();
    for (std::size_t track = 0; track < multisample_->GetTracks().size(); ++track) {
        int& fadePosition = fadePositions_[track];
        // Positive while fading in, negative while fading out. Example: a track at position 100
        // that gets disabled needs -100 frames, so the first 100 frames of a block of 256 are
        // faded.
        const int framesToTarget =
            (mix_->IsAudible(static_cast<int>(track)) ? fadeFrames_ : 0) - fadePosition;
        const int fadingFrames = std::min(std::abs(framesToTarget), output.GetLength());
        VoForEachBlock(fadingFrames, [&](int begin, int frames) {
            const int nextFadePosition = fadePosition + (framesToTarget > 0 ? frames : -frames);
            VoLocalBlock<kVoMaxBlockFrames> trackBlock(output.GetChannelCount(), frames);
            trackBlock.Clear();
            MixTrack(track, begin, trackBlock);
            AddWithFade(trackBlock, 1.0 * fadePosition / fadeFrames_, 1.0 * nextFadePosition / fadeFrames_,
                        output.GetBlock(begin, frames));
            fadePosition = nextFadePosition;
        });
        // Only tracks at full volume play on after the fade. A silent track is skipped, and an
        // unfinished fade has already filled the output.
        if (fadePosition == fadeFrames_)
            MixTrack(track, fadingFrames, output.GetBlock(fadingFrames, output.GetLength() - fadingFrames));
    }
    // `MixTrack` reads the crossfade and the playhead for every track, so both may only advance
    // after the loop.
    remainingCrossfade_ = std::max(remainingCrossfade_ - output.GetLength(), 0);
    return playhead_.Advance(output.GetLength());
}

void VoMultiSampleVoice::SwitchToWholeRecordIfLoaded() {
    if (playsWholeRecord_ || !record_.IsLoaded())
        return;
    playsWholeRecord_ = true;
    // A crossfade is only necessary if the preloaded sound is already fading out. Subtract 2, because the
    // interpolation reads two frames ahead.
    if (playhead_.GetPosition() >= multisample_->GetPreloadFadeOutStart() - 2)
        remainingCrossfade_ = fadeFrames_;
}

// `begin` is the distance of `output` from the start of the block that `Render` is filling. Sound
// is added to `output`, not written over it.
void VoMultiSampleVoice::MixTrack(std::size_t track, int begin, VoChannels output) const {
    const auto mix = [&](bool usesWholeRecord, int offset, VoChannels block) {
        const auto index = static_cast<int>(track);
        VoMixSampleToChannels(block,
                              usesWholeRecord ? record_.GetSound(index) : record_.GetPreloadedSound(index),
                              playhead_.GetPosition() + (begin + offset) * playhead_.GetStep(),
                              playhead_.GetStep(), gains_[track], pans_[track], playhead_.GetEnvelope());
    };
    // Example: with 300 frames remaining, `begin` 100 and 256 frames of output, the first 200
    // frames are crossfaded and the other 56 come from the whole recording.
    const int crossfadeFrames = std::clamp(remainingCrossfade_ - begin, 0, output.GetLength());
    VoForEachBlock(crossfadeFrames, [&](int offset, int frames) {
        for (const bool usesWholeRecord : {false, true}) {
            VoLocalBlock<kVoMaxBlockFrames> block(output.GetChannelCount(), frames);
            block.Clear();
            mix(usesWholeRecord, offset, block);
            const auto getGain = [&](int frame) {
                // The two gains add up to 1. With `fadeFrames_` 400 and 200 frames left, both are
                // 0.5.
                const double preloadedGain = 1.0 * (remainingCrossfade_ - begin - frame) / fadeFrames_;
                return usesWholeRecord ? 1 - preloadedGain : preloadedGain;
            };
            AddWithFade(block, getGain(offset), getGain(offset + frames), output.GetBlock(offset, frames));
        }
    });
    mix(playsWholeRecord_, crossfadeFrames,
        output.GetBlock(crossfadeFrames, output.GetLength() - crossfadeFrames));
}
