/*
 * Creates, renders and ends the voices of an instrument at the host's command. `CreateStream`
 * hands a voice to the host as a plain pointer, which the host passes back for each block and
 * finally to `kVoEndVoice`, where it is deleted. Rendering and creation hold the plug-in lock.
 */
#include "audio/plugin/stream_plugin.h"

#include "core/error/exception.h"

#include <algorithm>

namespace {

/// The highest valid pitch. The lowest valid pitch is 1 / `kMaxPitch`. Beyond these limits, the phases of
/// waves would become inexact, and sounds would never end.
constexpr double kMaxPitch = 1e6;

} // namespace

std::intptr_t VoAudioStreamPlugin::Dispatch(std::int32_t command, VoServiceArgs* args) {
    switch (command) {
    case kVoSetVoiceFormat:
        ApplyHostFormat(*args);
        return 0;
    case kVoStartVoice:
        return CreateStream(*args->GetPointer<const VoStreamRequest>(0));
    case kVoRenderVoice: {
        const VoScopedLock lock(GetPluginLock());
        return RenderVoice(args->GetPointer<float* const>(0), std::max(args->GetInteger(1), 0),
                           static_cast<VoVoice*>(*args->GetPointer<void*>(2)));
    }
    case kVoReservedForVoices:
        return 0;
    case kVoEndVoice:
        // Clears the host's handle, so that ending the voice again deletes null, which has no
        // effect.
        delete static_cast<VoVoice*>(std::exchange(*args->GetPointer<void*>(0), nullptr));
        return 0;
    case kVoImportSample: {
        const EditScope scope(*this);
        ImportCurrentSample(args->GetPointer<void>(0));
        return 0;
    }
    default:
        return VoPlugin::Dispatch(command, args);
    }
}

// The range check is negated as a whole, so that a pitch that isn't a number is rejected too.
std::intptr_t VoAudioStreamPlugin::CreateStream(const VoStreamRequest& request) {
    // If the voice can't be created, the note is silent. The host doesn't get an exception.
    if (!(request.pitch > 1.0 / kMaxPitch && request.pitch < kMaxPitch))
        return kEnded;
    auto voice = VoCatchAll("VoAudioStreamPlugin::CreateStream", std::unique_ptr<VoVoice>(), [&] {
        const VoScopedLock lock(GetPluginLock());
        return CreateVoice(request);
    });
    if (!voice)
        return kEnded;
    voice->startDelay_ = std::max(request.startDelay, 0);
    *request.stream = voice.release();
    return kPlaying;
}

VoAudioStreamPlugin::VoiceResult VoAudioStreamPlugin::RenderVoice(float* const* output, int frames,
                                                                  VoVoice* voice) {
    // With blocks of 256 frames and a delay of 600, two blocks only wait and leave 344 and then
    // 88. The third gets 88 silent frames and 168 frames of the voice.
    if (voice && voice->startDelay_ >= frames) {
        voice->startDelay_ -= frames;
        return kWaiting;
    }
    const int silentFrames = voice ? std::exchange(voice->startDelay_, 0) : frames;
    // Channels beyond the processed ones are silent for the whole block, since the voice doesn't
    // write them.
    for (int channel = 0; channel < GetHostChannelCount(); ++channel)
        std::fill_n(output[channel], channel < GetChannelCount() ? silentFrames : frames, 0.0f);
    if (!voice)
        return kEnded;
    const VoChannels rest(output, GetChannelCount(), frames - silentFrames, silentFrames);
    return voice->Render(rest) ? kPlaying : kEnded;
}
