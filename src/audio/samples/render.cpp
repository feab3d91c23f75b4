#include "audio/samples/render.h"

#include "audio/dsp/cubic.h"
#include "audio/dsp/local_block.h"
#include "audio/dsp/vector_ops.h"
#include "audio/envelope/envelope_computer.h"
#include "core/rounding.h"

#include <algorithm>
#include <cmath>
#include <type_traits>

namespace {

struct Writing {
    static constexpr auto kScale = VoVectorScale;
    static constexpr auto kScaleByEnvelope = VoVectorScaleByEnvelope;
    static constexpr auto kScaleToTwo = VoVectorScaleToTwo;
    static constexpr auto kScaleByEnvelopeToTwo = VoVectorScaleByEnvelopeToTwo;
    static constexpr auto kPan = VoVectorPanStereo;
    static constexpr auto kPanByEnvelope = VoVectorPanStereoByEnvelope;
};

struct Adding {
    static constexpr auto kScale = VoVectorScaleAdd;
    static constexpr auto kScaleByEnvelope = VoVectorScaleByEnvelopeAdd;
    static constexpr auto kScaleToTwo = VoVectorScaleAddToTwo;
    static constexpr auto kScaleByEnvelopeToTwo = VoVectorScaleByEnvelopeAddToTwo;
    static constexpr auto kPan = VoVectorPanStereoAdd;
    static constexpr auto kPanByEnvelope = VoVectorPanStereoByEnvelopeAdd;
};

/// `envelope` is null or holds a value for each frame of `output`; `input` is no shorter.
template <class Kernels>
void PutFrames(VoChannels output, const VoChannels& input, float gain, float pan, const float* envelope) {
    const int frames = output.GetLength();
    const auto in = [&](int channel) { return input[channel % input.GetChannelCount()]; };
    if (output.GetChannelCount() == 2 && pan != 0) {
        if (envelope)
            Kernels::kPanByEnvelope(output[0], output[1], in(0), in(1), envelope, frames, gain, pan);
        else
            Kernels::kPan(output[0], output[1], in(0), in(1), frames, gain, pan);
        return;
    }
    if (output.GetChannelCount() == 2 && input.GetChannelCount() == 1) {
        if (envelope)
            Kernels::kScaleByEnvelopeToTwo(output[0], output[1], in(0), envelope, frames, gain);
        else
            Kernels::kScaleToTwo(output[0], output[1], in(0), frames, gain);
        return;
    }
    for (int channel = 0; channel < output.GetChannelCount(); ++channel) {
        if (envelope)
            Kernels::kScaleByEnvelope(output[channel], in(channel), envelope, frames, gain);
        else
            Kernels::kScale(output[channel], in(channel), frames, gain);
    }
}

/// Reads between the frames of the sound, for which it needs two frames at least.
void Resample(VoChannels output, const VoSampleBuffer& sound, double position, double step) {
    const int last = sound.GetLength() - 2;
    VoPlaces places;
    for (int i = 0; i < output.GetLength(); ++i) {
        const double place = position + i * step;
        const int frame = std::min(static_cast<int>(place), last);
        places.Set(i, frame, place - frame);
    }
    for (int channel = 0; channel < output.GetChannelCount(); ++channel)
        places.Read(sound[channel], output[channel], output.GetLength());
}

/// How many steps fit into a distance, from 0 to `limit`.
int CountSteps(double distance, double step, int limit) {
    return std::clamp(VoTruncate<int>(distance / step), 0, limit);
}

template <class Kernels>
double Play(VoChannels output, const VoSampleBuffer& sound, double position, double step, float gain,
            float pan, const VoEnvelopeComputer* envelope) {
    const int length = output.GetLength();
    const double next = position + length * step;
    const bool resampled = step != 1;
    if (!resampled)
        position = std::trunc(position);

    const int begin = CountSteps(std::ceil(-position / step), 1, length);
    position = std::max(position + begin * step, 0.0);
    const int end = begin + CountSteps(sound.GetLength() - resampled - position, step, length - begin);
    if constexpr (std::is_same_v<Kernels, Writing>) {
        output.GetPart(0, begin).Clear();
        output.GetPart(end, length - end).Clear();
    }

    VoForEachPart(end - begin, [&](int done, int frames) {
        VoChannels part = output.GetPart(begin + done, frames);
        float gains[kVoPartFrames];
        if (envelope)
            envelope->Fill(gains, frames, position, step);
        const float* const gainsOrNull = envelope ? gains : nullptr;
        if (resampled) {
            const VoLocalBlock<kVoPartFrames> between(
                std::min(output.GetChannelCount(), sound.GetChannelCount()), frames);
            Resample(between, sound, position, step);
            PutFrames<Kernels>(part, between, gain, pan, gainsOrNull);
        } else {
            PutFrames<Kernels>(part, sound.GetPart(static_cast<int>(position), frames), gain, pan,
                               gainsOrNull);
        }
        position += frames * step;
    });
    return next;
}

} // namespace

double VoRenderSampleToChannels(VoChannels output, const VoSampleBuffer& sound, double position, double step,
                                float gain, float pan, const VoEnvelopeComputer* envelope) {
    return Play<Writing>(output, sound, position, step, gain, pan, envelope);
}

double VoMixSampleToChannels(VoChannels output, const VoSampleBuffer& sound, double position, double step,
                             float gain, float pan, const VoEnvelopeComputer* envelope) {
    return Play<Adding>(output, sound, position, step, gain, pan, envelope);
}
