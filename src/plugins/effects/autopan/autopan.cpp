#include "plugins/effects/autopan/autopan.h"

#include "audio/dsp/pan.h"
#include "audio/dsp/two_pole.h"

void VoAutopan::Process(const VoChannels& input, VoChannels output, const VoSignalGenerator& shape,
                        double depth) {
    input.CopyTo(0, input.GetLength(), output, 0);
    if (input.GetChannelCount() < 2)
        return;
    for (int i = 0; i < input.GetLength(); ++i) {
        const VoPanMatrix pan(1.0f, static_cast<float>(shape.ValueAtPhase(phase.GetAfter(i)) * depth));
        const float left = output[0][i] + kVoInaudible;
        const float right = output[1][i] + kVoInaudible;
        output[0][i] = pan.Out0(left, right);
        output[1][i] = pan.Out1(left, right);
    }
    phase.Advance(input.GetLength());
}
