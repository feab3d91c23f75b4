#include "host/sound/audio_output.h"

#include "platform/file.h"

#include <SDL2/SDL.h>
#include <bit>
#include <cstdio>
#include <fcntl.h>
#include <unistd.h>
#include <utility>

namespace {

/// Discards the standard error during its lifetime. Without an audio device, system libraries would print
/// pages of messages while they search for one.
class StandardErrorSilencer {
public:
    StandardErrorSilencer() : originalStandardError_(::dup(STDERR_FILENO)) {
        const VoSystemFile nullDevice(::open("/dev/null", O_WRONLY | O_CLOEXEC));
        ::dup2(nullDevice.GetDescriptor(), STDERR_FILENO);
    }
    ~StandardErrorSilencer() { ::dup2(originalStandardError_.GetDescriptor(), STDERR_FILENO); }

private:
    const VoSystemFile originalStandardError_;
};

} // namespace

VoHostAudioOutput::VoHostAudioOutput(VoHostPluginPlayer& player) : player_(player) {
    player.GetFormatChangedEvent().Connect(*this, [this] {
        Close();
        player_.UpdateFormat();
        Open();
    });
    deviceMissingEvent_.Connect(*this, [this] {
        if (!IsDeviceMissing())
            return;
        Close();
        Open();
    });
    Open();
}

void VoHostAudioOutput::Open() {
    SDL_AudioSpec spec{};
    spec.freq = player_.GetSampleRate();
    spec.format = AUDIO_F32SYS;
    spec.channels = static_cast<std::uint8_t>(player_.GetChannelCount());
    // Requests a buffer of about 20 ms. A shorter one would cause dropouts on a busy machine. A longer one
    // would delay closing the device, because the device plays its buffer to the end first.
    spec.samples = static_cast<std::uint16_t>(
        std::min(4096U, std::bit_ceil(static_cast<unsigned>(player_.GetSampleRate()) / 50)));
    spec.userdata = this;
    spec.callback = [](void* self, std::uint8_t* bytes, int byteCount) {
        static_cast<VoHostAudioOutput*>(self)->FillBuffer(
            {reinterpret_cast<float*>(bytes), static_cast<std::size_t>(byteCount) / sizeof(float)});
    };
    block_.SetFormat(spec.channels, spec.freq, spec.samples, true);
    const auto openDevice = [&] {
        const StandardErrorSilencer silencer;
        SDL_InitSubSystem(SDL_INIT_AUDIO);
        deviceId_ = SDL_OpenAudioDevice(nullptr, 0, &spec, nullptr, 0);
    };
    SDL_ResetHint(SDL_HINT_AUDIODRIVER); // the last call may have chosen the silent device
    openDevice();
    const bool wasSilent = std::exchange(isSilent_, deviceId_ == 0);
    if (isSilent_) {
        if (!wasSilent)
            std::fputs("No sound device is available: the panel works without sound.\n", stderr);
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        // Opens SDL's silent device. It requests samples at the normal speed, so that meters in the panel
        // still move.
        SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, "dummy", SDL_HINT_OVERRIDE);
        openDevice();
    }
    SDL_PauseAudioDevice(deviceId_, 0);
}

void VoHostAudioOutput::Close() {
    SDL_CloseAudioDevice(deviceId_);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

bool VoHostAudioOutput::IsDeviceMissing() const {
    return isSilent_ || SDL_GetAudioDeviceStatus(deviceId_) == SDL_AUDIO_STOPPED;
}

void VoHostAudioOutput::FillBuffer(std::span<float> interleaved) {
    const int channelCount = block_.GetChannelCount();
    // SDL continues to request samples after the device was unplugged or the sound server has ended. Searches
    // for a device every two seconds.
    missingFrames_ =
        IsDeviceMissing() ? missingFrames_ + static_cast<int>(interleaved.size()) / channelCount : 0;
    if (VoWindowsConfiguration* const windows = VoGetWindowsConfiguration();
        windows && missingFrames_ >= 2 * player_.GetSampleRate()) {
        missingFrames_ = 0;
        deviceMissingEvent_.Fire(*windows, {});
    }
    for (std::size_t writtenSamples = 0; writtenSamples < interleaved.size();) {
        const int remainingFrames = static_cast<int>(interleaved.size() - writtenSamples) / channelCount;
        const VoChannels block = block_.GetBlock(0, std::min(block_.GetLength(), remainingFrames));
        player_.Render(block);
        for (int frame = 0; frame < block.GetLength(); ++frame)
            for (int channel = 0; channel < channelCount; ++channel)
                interleaved[writtenSamples++] = block[channel][frame];
    }
}
