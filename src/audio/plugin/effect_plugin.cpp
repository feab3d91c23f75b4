/*
 * Runs the effect commands under the lock each one needs and passes other commands to the base
 * class; blocks reach `Process` as channel views, and host channels beyond the effect's own pass
 * through unchanged.
 */
#include "audio/plugin/effect_plugin.h"

#include <algorithm>
#include <cstring>

std::intptr_t VoAudioEffectPlugin::Dispatch(std::int32_t command, VoServiceArgs* args) {
    if (command < kVoSetEffectFormat || command > kVoSkip)
        return VoPlugin::Dispatch(command, args);
    if (command == kVoSetEffectFormat) {
        // Acquires the edit lock, because `SetFormat` reads settings to prepare the effect.
        const EditScope edit(*this);
        ApplyHostFormat(*args);
        return 0;
    }
    const VoScopedLock lock(GetPluginLock());
    switch (command) {
    case kVoProcess:
        ProcessBlock(args->GetPointer<float* const>(0), args->GetPointer<float* const>(1),
                     args->GetInteger(2));
        return 0;
    case kVoIsSilent:
        return IsSilent() ? 1 : 0;
    case kVoGetLatency:
        return GetLatency();
    default:
        Skip(std::max(args->GetInteger(0), 0));
        return 0;
    }
}

void VoAudioEffectPlugin::ProcessBlock(float* const* input, float* const* output, int frames) {
    // `Process` may rely on at least one frame, so an empty block must end here.
    if (GetChannelCount() == 0 || frames <= 0)
        return;
    Process(VoChannels(input, GetChannelCount(), frames), VoChannels(output, GetChannelCount(), frames));
    // With 2 effect channels and 6 host channels, this copies channels 2 to 5. Identical pointers
    // are skipped because the sound is already in place.
    for (int channel = GetChannelCount(); channel < GetHostChannelCount(); ++channel)
        if (input[channel] != output[channel])
            std::memcpy(output[channel], input[channel], sizeof(float) * static_cast<std::size_t>(frames));
}
