#include "plugins/instruments/scratcher/scratch_voice.h"

#include "audio/dsp/cubic.h"
#include "audio/dsp/vector_ops.h"

#include <algorithm>
#include <cmath>

VoScratchVoice::VoScratchVoice(VoCachedSample sample, VoEnvelopeData volume, VoEnvelopeData position,
                               double length, double step, double gain)
    : sample_(std::move(sample)), step_(step) {
    volume.ScaleX(length);
    volume.ScaleY(gain);
    volume.EndInSilence();
    volume_.Build(volume);
    if (volume_.GetSilentFrom() < length)
        length = std::trunc(volume_.GetSilentFrom());
    position.ScaleX(length);
    position.ScaleY(sample_->GetLength());
    position_.Build(position);
    frames_ = std::ceil(length / step);
}

bool VoScratchVoice::Render(VoChannels output) {
    const int length = output.GetLength();
    const int end = static_cast<int>(std::min<double>(frames_ - played_, length));
    VoForEachPart(end, [&](int begin, int count) { Move(output.GetPart(begin, count)); });
    output.GetPart(end, length - end).Clear();
    return played_ < frames_;
}

void VoScratchVoice::Move(VoChannels output) {
    double positions[kVoPartFrames];
    float gains[kVoPartFrames];
    const int frames = output.GetLength();
    position_.Fill(positions, frames, played_ * step_, step_);
    volume_.Fill(gains, frames, played_ * step_, step_);
    played_ += frames;

    const int last = sample_->GetLength() - 1;
    VoPlaces places;
    for (int i = 0; i < frames; ++i) {
        // The curve leads one frame beyond the last. What is no number counts as the end.
        const double position = std::max(0.0, std::min<double>(last, positions[i]));
        const int frame = std::min(static_cast<int>(position), last - 1);
        places.Set(i, frame, position - frame);
    }
    for (int channel = 0; channel < output.GetChannelCount(); ++channel) {
        const float* const sound = (*sample_)[channel % sample_->GetChannelCount()];
        if (last > 0)
            places.Read(sound, output[channel], frames);
        else
            std::fill_n(output[channel], frames, *sound);
        VoVectorMultiply(output[channel], output[channel], gains, frames);
    }
}
