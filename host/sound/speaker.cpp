#include "host/sound/speaker.h"

#include "platform/file.h"

#include <SDL2/SDL.h>
#include <array>
#include <bit>
#include <chrono>
#include <cstdio>
#include <fcntl.h>
#include <thread>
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
        Stop();
        loop_.FollowFormat();
        Start();
    });
    Start();
    if (device_ == 0)
        std::fputs("No sound device can be used here: the panel works in silence.\n", stderr);
}

void VoHostSpeaker::Start() {
    SDL_AudioSpec wanted{};
    wanted.freq = loop_.GetSampleRate();
    wanted.format = AUDIO_F32SYS;
    wanted.channels = static_cast<std::uint8_t>(loop_.GetChannelCount());
    // Some 20 ms at any rate: a busy machine needs them, and a device plays to the end of its buffer before it closes.
    wanted.samples = static_cast<std::uint16_t>(
        std::min(4096U, std::bit_ceil(static_cast<unsigned>(loop_.GetSampleRate()) / 50)));
    wanted.userdata = &loop_;
    wanted.callback = [](void* userData, std::uint8_t* bytes, int size) {
        auto& source = *static_cast<VoHostSoundLoop*>(userData);
        const int channels = source.GetChannelCount();
        const int frames = size / static_cast<int>(sizeof(float)) / channels;
        thread_local std::array<std::array<float, 4096>, kVoMaxChannels> planes;
        std::array<float*, kVoMaxChannels> pointers{};
        for (std::size_t i = 0; i < planes.size(); ++i)
            pointers[i] = planes[i].data();
        source.Play(VoChannels(pointers.data(), channels, std::min(frames, 4096)));
        auto* const samples = reinterpret_cast<float*>(bytes);
        for (int frame = 0; frame < frames; ++frame)
            for (int channel = 0; channel < channels; ++channel)
                samples[frame * channels + channel] = frame < 4096 ? planes[channel][frame] : 0;
    };
    {
        const QuietSearch search;
        if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0)
            device_ = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    }
    if (device_ != 0) {
        SDL_PauseAudioDevice(device_, 0);
        return;
    }
    silent_.emplace([&loop = loop_](VoThread& thread) -> std::uint32_t {
        constexpr int kBlock = 512;
        VoSampleBuffer block;
        block.SetFormat(loop.GetChannelCount(), loop.GetSampleRate(), kBlock, true);
        using Clock = std::chrono::steady_clock;
        constexpr std::chrono::milliseconds kPause(20); // blocks of a low rate take minutes
        auto next = Clock::now();
        while (!thread.IsStopRequested()) {
            if (Clock::now() >= next) {
                loop.Play(block);
                next += std::chrono::microseconds(1'000'000LL * kBlock / loop.GetSampleRate());
            }
            std::this_thread::sleep_until(std::min(next, Clock::now() + kPause));
        }
        return 0;
    });
    silent_->Start();
}

void VoHostSpeaker::Stop() {
    if (device_ != 0)
        SDL_CloseAudioDevice(std::exchange(device_, 0));
    silent_.reset();
}
