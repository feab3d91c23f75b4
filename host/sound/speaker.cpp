#include "host/sound/speaker.h"

#include "platform/file.h"

#include <SDL2/SDL.h>
#include <bit>
#include <cstdio>
#include <fcntl.h>
#include <unistd.h>

namespace {

/// Keeps off the terminal what the system's libraries say while they look for a sound device: pages, where there is
/// none.
class QuietSearch {
public:
    QuietSearch() : errors_(::dup(STDERR_FILENO)) {
        const VoSystemFile nowhere(::open("/dev/null", O_WRONLY | O_CLOEXEC));
        ::dup2(nowhere.GetDescriptor(), STDERR_FILENO);
    }
    ~QuietSearch() { ::dup2(errors_.GetDescriptor(), STDERR_FILENO); }

private:
    const VoSystemFile errors_;
};

} // namespace

VoHostSpeaker::VoHostSpeaker(VoHostSoundLoop& loop) : loop_(loop) {
    loop.GetFormatEvent().Connect(*this, [this] {
        Close();
        loop_.FollowFormat();
        Open();
    });
    Open();
}

void VoHostSpeaker::Open() {
    SDL_AudioSpec wanted{};
    wanted.freq = loop_.GetSampleRate();
    wanted.format = AUDIO_F32SYS;
    wanted.channels = static_cast<std::uint8_t>(loop_.GetChannelCount());
    // Some 20 ms at any rate: a busy machine needs them, and a device plays to the end of its buffer before it closes.
    wanted.samples = static_cast<std::uint16_t>(
        std::min(4096U, std::bit_ceil(static_cast<unsigned>(loop_.GetSampleRate()) / 50)));
    wanted.userdata = this;
    wanted.callback = [](void* self, std::uint8_t* bytes, int size) {
        static_cast<VoHostSpeaker*>(self)->Play(
            {reinterpret_cast<float*>(bytes), static_cast<std::size_t>(size) / sizeof(float)});
    };
    block_.SetFormat(wanted.channels, wanted.freq, wanted.samples, true);
    const auto open = [&] {
        const QuietSearch search;
        SDL_InitSubSystem(SDL_INIT_AUDIO);
        device_ = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    };
    open();
    if (device_ == 0) {
        std::fputs("No sound device can be used here: the panel works in silence.\n", stderr);
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        // A device that nobody hears, but which asks for the sound as fast: what moves with it still does.
        SDL_SetHintWithPriority(SDL_HINT_AUDIODRIVER, "dummy", SDL_HINT_OVERRIDE);
        open();
    }
    SDL_PauseAudioDevice(device_, 0);
}

void VoHostSpeaker::Close() {
    SDL_CloseAudioDevice(device_);
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void VoHostSpeaker::Play(std::span<float> samples) {
    const int channels = block_.GetChannelCount();
    for (std::size_t next = 0; next < samples.size();) {
        const int left = static_cast<int>(samples.size() - next) / channels;
        const VoChannels block = block_.GetPart(0, std::min(block_.GetLength(), left));
        loop_.Play(block);
        for (int frame = 0; frame < block.GetLength(); ++frame)
            for (int channel = 0; channel < channels; ++channel)
                samples[next++] = block[channel][frame];
    }
}
