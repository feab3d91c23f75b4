#include "audio/dsp/fade.h"

double VoFade::GetOldShare(int frame) const {
    const double way = std::min(static_cast<double>(left_ - frame) / length_, 1.0);
    return way * way * (3.0 - 2.0 * way);
}

void VoFade::Mix(const VoChannels& oldSound, VoChannels sound) const {
    for (int channel = 0; channel < sound.GetChannelCount(); ++channel)
        for (int i = 0; i < sound.GetLength(); ++i)
            sound[channel][i] +=
                static_cast<float>((oldSound[channel][i] - sound[channel][i]) * GetOldShare(i));
}
