#include "plugins/effects/stereo_expander/stereo_expander.h"

void VoStereoExpander::SetFormat(int sampleRate, double delay, double longestDelay) {
    line_.SetFormat(2, sampleRate, delay, longestDelay);
}

double VoStereoExpander::Filter(Side& side, float sample) const {
    return band_.highPass.Next(side.highPass, band_.lowPass.Next(side.lowPass, sample));
}

void VoStereoExpander::Process(const VoChannels& input, VoChannels output, double depth, double delay,
                               float delayDepth) {
    const bool isDelayed = delayDepth > 1e-20f;
    if (isDelayed)
        line_.SetDelay(delay);
    Side left = left_, right = right_;
    for (int i = 0; i < input.GetLength(); ++i) {
        const double leftBand = Filter(left, input[0][i]), rightBand = Filter(right, input[1][i]);
        double difference = (leftBand - rightBand) * depth;
        if (isDelayed) {
            difference += (line_.Exchange(0, static_cast<float>(leftBand)) -
                           line_.Exchange(1, static_cast<float>(rightBand))) *
                          delayDepth;
            line_.Advance();
        }
        output[0][i] = static_cast<float>(input[0][i] + difference);
        output[1][i] = static_cast<float>(input[1][i] - difference);
    }
    left_ = left;
    right_ = right;
}
