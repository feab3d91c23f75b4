#include "audio/plugin/stream_plugin.h"

#include "core/error/exception.h"

#include <algorithm>

namespace {

/// Far above any note, and as far below. Beyond, waves lose count of their periods and sounds never end.
constexpr double kHighestPitch = 1e6;

} // namespace

std::intptr_t VoAudioStreamPlugin::Dispatch(std::int32_t command, VoServiceArgs* args) {
    switch (command) {
    case kVoSetVoiceFormat:
        ChangeFormat(*args);
        return 0;
    case kVoStartVoice:
        return CreateStream(*args->GetPointer<const VoStreamRequest>(0));
    case kVoRenderVoice: {
        const VoScopedLock lock(GetLock());
        return RenderStream(args->GetPointer<float* const>(0), std::max(args->GetInteger(1), 0),
                            static_cast<VoVoice*>(*args->GetPointer<void*>(2)));
    }
    case kVoReservedForVoices:
        return 0;
    case kVoEndVoice:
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

std::intptr_t VoAudioStreamPlugin::CreateStream(const VoStreamRequest& request) {
    // A voice that can't be made is a note that isn't heard.
    if (!(request.pitch > 1.0 / kHighestPitch && request.pitch < kHighestPitch))
        return kEnded;
    auto voice = VoGuarded("VoAudioStreamPlugin::CreateStream", std::unique_ptr<VoVoice>(), [&] {
        const VoScopedLock lock(GetLock());
        return CreateVoice(request);
    });
    if (!voice)
        return kEnded;
    voice->startDelay_ = std::max(request.startDelay, 0);
    *request.stream = voice.release();
    return kPlaying;
}

VoAudioStreamPlugin::StreamResult VoAudioStreamPlugin::RenderStream(float* const* output, int frames,
                                                                    VoVoice* voice) {
    if (voice && voice->startDelay_ >= frames) {
        voice->startDelay_ -= frames;
        return kWaiting;
    }
    const int silent = voice ? std::exchange(voice->startDelay_, 0) : frames;
    for (int channel = 0; channel < GetHostChannelCount(); ++channel)
        std::fill_n(output[channel], channel < GetChannelCount() ? silent : frames, 0.0f);
    if (!voice)
        return kEnded;
    const VoChannels rest(output, GetChannelCount(), frames - silent, silent);
    return voice->Render(rest) ? kPlaying : kEnded;
}
