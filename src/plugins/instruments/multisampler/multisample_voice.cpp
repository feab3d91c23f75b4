#include "plugins/instruments/multisampler/multisample_voice.h"

#include "audio/dsp/fade.h"
#include "audio/dsp/vector_ops.h"
#include "audio/samples/render.h"

#include <algorithm>
#include <cstdlib>

namespace {

/// Adds a part that comes or goes in a straight line.
void AddFading(VoChannels part, double firstGain, double nextGain, VoChannels output) {
    part.Fade(0, firstGain, part.GetLength(), nextGain);
    for (int channel = 0; channel < output.GetChannelCount(); ++channel)
        VoVectorScaleAdd(output[channel], part[channel], part.GetLength(), 1);
}

} // namespace

const VoMultiSample::Group& VoFindGroup(std::span<const VoMultiSample::Group> groups, double loudness) {
    // Not every recording came out louder than the one before, so the ends are asked first.
    if (!(groups.front().rms < loudness))
        return groups.front();
    if (groups.back().rms <= loudness)
        return groups.back();
    std::size_t below = 0;
    std::size_t above = groups.size() - 1;
    while (above - below > 1) {
        const std::size_t middle = (below + above) / 2;
        (groups[middle].rms < loudness ? below : above) = middle;
    }
    return groups[above];
}

VoMultiSampleVoice::VoMultiSampleVoice(std::shared_ptr<const VoMultiSample> multisample, int record,
                                       VoPlayhead playhead, double gain, const VoTrackMix& mix,
                                       int sampleRate)
    : multisample_(std::move(multisample)), record_(multisample_->GetRecords()[record]),
      playhead_(std::move(playhead)), mix_(mix), fadeFrames_(VoFade::GetFrames(sampleRate)),
      isWhole_(record_.IsLoaded()) {
    constexpr double kLoudest = 1000.0; // for what a damaged file or stored setting may say
    for (std::size_t track = 0; track < gains_.size(); ++track) {
        const double volume = std::clamp(mix.tracks[track].volume, -kLoudest, kLoudest);
        gains_[track] = static_cast<float>(volume * gain);
        pans_[track] = static_cast<float>(std::clamp(mix.tracks[track].pan, -1.0, 1.0));
        fades_[track] = mix.IsAudible(static_cast<int>(track)) ? fadeFrames_ : 0;
    }
}

bool VoMultiSampleVoice::Render(VoChannels output) {
    output.Clear();
    FollowLoader();
    for (std::size_t track = 0; track < multisample_->GetTracks().size(); ++track) {
        int& fade = fades_[track];
        const int way = (mix_.IsAudible(static_cast<int>(track)) ? fadeFrames_ : 0) - fade;
        const int fading = std::min(std::abs(way), output.GetLength());
        VoForEachPart(fading, [&](int begin, int frames) {
            const int next = fade + (way > 0 ? frames : -frames);
            VoLocalBlock<kVoPartFrames> part(output.GetChannelCount(), frames);
            part.Clear();
            MixTrack(track, begin, part);
            AddFading(part, 1.0 * fade / fadeFrames_, 1.0 * next / fadeFrames_,
                      output.GetPart(begin, frames));
            fade = next;
        });
        if (fade == fadeFrames_)
            MixTrack(track, fading, output.GetPart(fading, output.GetLength() - fading));
    }
    joining_ = std::max(joining_ - output.GetLength(), 0);
    return playhead_.Advance(output.GetLength());
}

void VoMultiSampleVoice::FollowLoader() {
    if (isWhole_ || !record_.IsLoaded())
        return;
    isWhole_ = true;
    if (playhead_.GetPosition() >= multisample_->GetSteadyLength() - 2) // as far as interpolation reads ahead
        joining_ = fadeFrames_;
}

void VoMultiSampleVoice::MixTrack(std::size_t track, int begin, VoChannels output) const {
    const auto mix = [&](bool isWhole, int offset, VoChannels part) {
        const auto index = static_cast<int>(track);
        VoMixSampleToChannels(part, isWhole ? record_.GetSound(index) : record_.GetBeginning(index),
                              playhead_.GetPosition() + (begin + offset) * playhead_.GetStep(),
                              playhead_.GetStep(), gains_[track], pans_[track], playhead_.GetEnvelope());
    };
    const int joining = std::clamp(joining_ - begin, 0, output.GetLength());
    VoForEachPart(joining, [&](int done, int frames) {
        for (const bool isWhole : {false, true}) {
            VoLocalBlock<kVoPartFrames> part(output.GetChannelCount(), frames);
            part.Clear();
            mix(isWhole, done, part);
            const auto getGain = [&](int frame) {
                const double old = 1.0 * (joining_ - begin - frame) / fadeFrames_;
                return isWhole ? 1 - old : old;
            };
            AddFading(part, getGain(done), getGain(done + frames), output.GetPart(done, frames));
        }
    });
    mix(isWhole_, joining, output.GetPart(joining, output.GetLength() - joining));
}
