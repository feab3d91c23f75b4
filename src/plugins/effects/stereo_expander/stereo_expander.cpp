#include "plugins/effects/stereo_expander/stereo_expander.h"

#include <cmath>

void VoStereoExpander::SetFormat(int sampleRate, double delay, double longestDelay) {
    line_.SetFormat(2, sampleRate, delay, longestDelay);
}

void VoStereoExpander::Process(const VoChannels& input, VoChannels output, double depth, double delay,
                               float delayDepth) {
    const bool isDelayed = delayDepth > 1e-20f;
    if (isDelayed)
        line_.SetDelay(delay);
    const Band band = band_;
    auto lowState = lowState_, highState = highState_;
    for (int i = 0; i < input.GetLength(); ++i) {
        const VoSamplePair sides = {input[0][i], input[1][i]};
        const VoSamplePair heard = band.highPass.Next(highState, band.lowPass.Next(lowState, sides));
        double difference = (heard[0] - heard[1]) * depth;
        if (isDelayed) {
            const double left = line_.Exchange(0, static_cast<float>(heard[0]));
            const double right = line_.Exchange(1, static_cast<float>(heard[1]));
            difference += (left - right) * delayDepth;
            line_.Advance();
        }
        output[0][i] = static_cast<float>(sides[0] + difference);
        output[1][i] = static_cast<float>(sides[1] - difference);
    }
    // What is no number would stay in the filters for ever.
    const bool isNumber = std::isfinite(highState.y1[0] + highState.y1[1]);
    lowState_ = isNumber ? lowState : VoTwoPoleState<VoSamplePair>();
    highState_ = isNumber ? highState : VoTwoPoleState<VoSamplePair>();
}
