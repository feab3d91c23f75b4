#include "audio/dsp/modulated_delay.h"

#include <algorithm>

void VoModulatedDelay::SetChannelCount(int channelCount) {
    line_.Allocate(channelCount, kHistory + kVoPartFrames);
    line_.Clear();
}

void VoModulatedDelay::Process(int channel, const float* input, float* output, int count,
                               const double* delays) {
    float* line = line_[channel];
    VoPlaces places;
    VoForEachPart(count, [&](int begin, int frames) {
        std::copy_n(input + begin, frames, line + kHistory);
        for (int i = 0; i < frames; ++i) {
            // In this order of arguments what is not a number becomes a limit.
            const double delay = std::min(kLongest, std::max(kShortest, delays[begin + i]));
            const int whole = static_cast<int>(delay);
            places.Set(i, i - whole - 1, whole + 1 - delay);
        }
        places.Read(line + kHistory, output + begin, frames);
        std::copy_n(line + frames, kHistory, line);
    });
}

void VoModulatedDelay::Keep(const VoChannels& sound) {
    for (int channel = 0; channel < sound.GetChannelCount(); ++channel) {
        float* line = line_[channel];
        VoForEachPart(sound.GetLength(), [&](int begin, int frames) {
            std::copy_n(sound[channel] + begin, frames, line + kHistory);
            std::copy_n(line + frames, kHistory, line);
        });
    }
}
