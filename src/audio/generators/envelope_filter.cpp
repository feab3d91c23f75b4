/*
 * Multiplies the sound of an input by a volume curve that is stretched over the input's length. A
 * voice renders its input into the output, then computes gains block by block from its frame
 * position and applies the same gains to each channel. The object holds the curve that is copied
 * for a new voice. Loading prepares another curve and leaves it to the returned function to
 * replace the current one.
 */
#include "audio/generators/envelope_filter.h"

#include "audio/dsp/for_each_block.h"
#include "audio/dsp/vector_ops.h"
#include "audio/envelope/envelope_computer.h"
#include "data/xml/item.h"

#include <algorithm>

namespace {

class EnvelopeVoice final : public VoVoice {
public:
    EnvelopeVoice(VoEnvelopeData volume, int frames, std::unique_ptr<VoVoice> input)
        : input_(std::move(input)), length_(frames), step_(1.0 / std::max(frames, 1)) {
        // This changes the voice's own copy, so the object's curve stays as it is.
        volume.FlattenSilentEnd();
        volume_.Build(volume);
    }

    bool Render(VoChannels output) override {
        const bool isPlaying = input_->Render(output);
        VoForEachBlock(output.GetLength(), [&](int begin, int frames) {
            float gains[kVoMaxBlockFrames];
            // The position is multiplied by the step instead of adding up steps, so rounding
            // errors don't build up between blocks. At frame 11025 of 22050, x is 0.5.
            volume_.Fill(gains, frames, position_ * step_, step_);
            for (int channel = 0; channel < output.GetChannelCount(); ++channel)
                VoVectorMultiply(output[channel] + begin, output[channel] + begin, gains, frames);
            position_ += frames;
        });
        // If the curve doesn't end at 0, the filter tail of the input continues after the end of the curve,
        // at the volume of the last point.
        return isPlaying && (position_ < length_ || volume_.GetSilentFrom() > 1.0);
    }

private:
    std::unique_ptr<VoVoice> input_;
    VoEnvelopeComputer volume_;
    int length_;       ///< frames
    double step_;      ///< change of the curve's x from frame to frame
    int position_ = 0; ///< frames
};

} // namespace

VoEnvelopeAudioFilter::VoEnvelopeAudioFilter() : VoAudioFilter("envelope", "envelope") {
    volume.AddEndPoints(1.0, 0.0);
}

std::unique_ptr<VoVoice> VoEnvelopeAudioFilter::CreateVoice(double gain, double pitch) const {
    return std::make_unique<EnvelopeVoice>(volume, input->GetLengthInFrames(),
                                           input->CreateVoice(gain, pitch));
}

void VoEnvelopeAudioFilter::Save(VoXMLItem& item) const {
    SaveInput(item);
    volume.Save(item.RecreateSubItem("volume"));
}

VoAudioGeneratorObject::Commit VoEnvelopeAudioFilter::Load(const VoXMLItem& item) {
    VoEnvelopeData next = volume;
    next.points.clear();
    if (const VoXMLItem* curve = item.FindSubItem("volume"))
        next.Load(*curve);
    // A missing curve, or one with fewer than two points, is replaced by end points of 1 and 1,
    // unlike the 1 and 0 of a new object.
    if (next.points.size() < 2) {
        next.points.clear();
        next.AddEndPoints(1.0, 1.0);
    }
    return [this, next, commitInput = LoadInput(item)] {
        volume = next;
        commitInput();
    };
}

void VoEnvelopeAudioFilter::CopyFrom(const VoAudioGeneratorObject& other) {
    VoAudioFilter::CopyFrom(other);
    volume = dynamic_cast<const VoEnvelopeAudioFilter&>(other).volume;
}
