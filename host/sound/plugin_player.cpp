/*
 * Renders a stretch of sound in blocks through the virtual `Render`, and lists a block's channel
 * pointers.
 */
#include "host/sound/plugin_player.h"

VoSampleBuffer VoHostPluginPlayer::Render(double seconds) {
    constexpr int kBlockLength = 512;
    // Comes first, because it may change the format read below.
    UpdateFormat();
    VoSampleBuffer result;
    result.SetFormat(GetChannelCount(), GetSampleRate(), static_cast<int>(seconds * GetSampleRate()), true);
    // The last block may be shorter: 22050 frames give 43 full blocks and one of 34.
    for (int start = 0; start < result.GetLength(); start += kBlockLength)
        Render(result.GetBlock(start, std::min(kBlockLength, result.GetLength() - start)));
    return result;
}

std::array<float*, kVoMaxChannels> VoHostPluginPlayer::GetChannelPointers(VoChannels block) {
    // Unused entries stay null.
    std::array<float*, kVoMaxChannels> channels{};
    for (int channel = 0; channel < block.GetChannelCount(); ++channel)
        channels[channel] = block[channel];
    return channels;
}
