/*
 * Renders a stretch of endless sound in blocks through the subclass's `Play`, and lists channel
 * pointers.
 */
#include "host/sound/sound_loop.h"

VoSampleBuffer VoHostSoundLoop::Play(double seconds) {
    constexpr int kBlock = 512;
    // Must come first, because it may change the channel count and rate read below.
    FollowFormat();
    VoSampleBuffer result;
    result.SetFormat(GetChannelCount(), GetSampleRate(), static_cast<int>(seconds * GetSampleRate()), true);
    // The last block may be shorter: 1200 frames play as 512, 512 and 176.
    for (int start = 0; start < result.GetLength(); start += kBlock)
        Play(result.GetPart(start, std::min(kBlock, result.GetLength() - start)));
    return result;
}

std::array<float*, kVoMaxChannels> VoHostSoundLoop::GetPointers(VoChannels block) {
    // Entries past the block's last channel stay null.
    std::array<float*, kVoMaxChannels> channels{};
    for (int channel = 0; channel < block.GetChannelCount(); ++channel)
        channels[channel] = block[channel];
    return channels;
}
