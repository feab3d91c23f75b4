#include "plugins/effects/autopan/autopan.h"

#include "audio/dsp/for_each_frame.h"
#include "audio/dsp/pan.h"
#include "audio/dsp/parts.h"
#include "audio/dsp/two_pole.h"

void VoAutopan::Process(const VoChannels& input, VoChannels output, const VoWave& wave, double depth) {
    input.CopyTo(0, input.GetLength(), output, 0);
    if (input.GetChannelCount() < 2)
        return;
    VoForEachPart(output, output, [&](const VoChannels&, VoChannels out) {
        double waves[kVoPartFrames];
        phase.Read(wave, 0.0, waves, out.GetLength());
        VoForEachFrame(out.GetLength(), [&waves, depth, first = out[0], second = out[1]](int i) {
            const VoPanMatrix pan(1.0f, static_cast<float>(waves[i] * depth));
            const float left = first[i] + kVoInaudible;
            const float right = second[i] + kVoInaudible;
            first[i] = pan.Out0(left, right);
            second[i] = pan.Out1(left, right);
        });
        phase.Advance(out.GetLength());
    });
}
