#include "audio/dsp/modulated_delay.h"

#include <algorithm>

void VoModulatedDelay::SetChannelCount(int channelCount) {
    line_.Allocate(channelCount, kHistory + kChunk);
    line_.Clear();
}

void VoModulatedDelay::Process(int channel, const float* input, float* output, int count,
                               const double* delays) {
    float* line = line_[channel];
    VoPlaces places;
    for (int done = 0; done < count; done += kChunk) {
        const int chunk = std::min(count - done, kChunk);
        std::copy_n(input + done, chunk, line + kHistory);
        for (int i = 0; i < chunk; ++i) {
            // In this order of arguments what is not a number becomes a limit.
            const double frames = std::min(kLongest, std::max(kShortest, delays[done + i]));
            const int whole = static_cast<int>(frames);
            places.Set(i, i - whole - 1, whole + 1 - frames);
        }
        places.Read(line + kHistory, output + done, chunk);
        std::copy_n(line + chunk, kHistory, line);
    }
}
