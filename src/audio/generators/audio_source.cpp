/*
 * Saves, loads and copies the length of sound sources, and renders their voices by generating one
 * channel and copying it to the others.
 */
#include "audio/generators/audio_source.h"

#include "data/xml/item.h"

#include <algorithm>

void VoAudioSource::CopyFrom(const VoAudioGeneratorObject& other) {
    VoAudioGeneratorObject::CopyFrom(other);
    length = dynamic_cast<const VoAudioSource&>(other).length;
}

void VoAudioSource::SaveLength(VoXMLItem& item) const {
    item.SetNumber("length", length);
}

double VoAudioSource::LoadLength(const VoXMLItem& item) {
    return std::clamp(item.GetNumber("length", 0.1), 0.01, 10.0);
}

bool VoSourceVoice::Render(VoChannels output) {
    const int frames = std::min(remainingFrames_, output.GetLength());
    remainingFrames_ -= frames;
    Generate(output[0], frames);
    if (frames < output.GetLength())
        output.GetBlock(frames, output.GetLength()).Clear();
    for (int channel = 1; channel < output.GetChannelCount(); ++channel)
        std::copy_n(output[0], frames, output[channel]);
    // With 700 frames left and blocks of 512, the first call leaves 188 and returns true, and the
    // second returns false.
    return remainingFrames_ > 0;
}
