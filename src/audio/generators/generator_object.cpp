/*
 * Limits the audio format to usable values, converts lengths to frames and copies mixer settings.
 */
#include "audio/generators/generator_object.h"

#include "core/rounding.h"

#include <algorithm>

void VoAudioGeneratorObject::SetFormat(int channelCount, int sampleRate) {
    channelCount_ = std::clamp(channelCount, 1, kVoMaxChannels);
    sampleRate_ = std::max(sampleRate, 1);
}

void VoAudioGeneratorObject::CopyFrom(const VoAudioGeneratorObject& other) {
    const double pan = mixerInput.pan;
    mixerInput = other.mixerInput;
    mixerInput.pan = pan;
}

// Before a format is set, the rate is 1, so 0.1 seconds give 0 frames.
int VoAudioGeneratorObject::GetLengthInFrames() const {
    return VoTruncate<int>(sampleRate_ * GetLength());
}
