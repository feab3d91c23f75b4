#include "host/sound/audio_output.h"

#include "platform/system_library.h"

#include <SDL2/SDL.h>
#include <algorithm>
#include <atomic>
#include <bit>
#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <thread>
#include <utility>

namespace {

using Clock = std::chrono::steady_clock;

/// The highest level that is sent to the device, 12 dB above full scale. It keeps loud sounds clean, such as
/// four oscillators at full volume, but limits bursts. PipeWire applies the system volume before it limits
/// the sound to full scale, so that a burst could otherwise be much louder than this volume allows.
constexpr float kMaxLevel = 4.0F;

void IgnoreError(const char* /*file*/, int /*line*/, const char* /*function*/, int /*error*/,
                 const char* /*format*/, ...) {}

/// Turns off the messages of ALSA and PipeWire, which would print many lines whenever they find no device.
void SilenceSoundSystems() {
    ::setenv("PIPEWIRE_DEBUG", "0", 0);
    static VoSystemLibrary alsa; // stays loaded, because ALSA would forget the error handler
    std::string error;
    if (!alsa.Load("libasound.so.2", error))
        return;
    if (void* const function = alsa.Find("snd_lib_error_set_handler"))
        reinterpret_cast<int (*)(decltype(&IgnoreError))>(function)(IgnoreError);
}

} // namespace

/// The audio device, and the thread that opens, watches and closes it. SDL waits forever for a sound server
/// that doesn't respond. The thread then continues to wait, and this object outlives the `VoHostAudioOutput`.
class VoHostAudioOutput::Device {
public:
    explicit Device(VoHostPluginPlayer& player) : player_(&player) {
        spec_.freq = player.GetSampleRate();
        spec_.format = AUDIO_F32SYS;
        spec_.channels = static_cast<std::uint8_t>(player.GetChannelCount());
        // Requests a buffer of about 20 ms. A shorter one would cause dropouts on a busy machine. A longer
        // one would delay closing the device, because the device plays its buffer to the end first.
        spec_.samples = static_cast<std::uint16_t>(
            std::min(4096U, std::bit_ceil(static_cast<unsigned>(player.GetSampleRate()) / 50)));
        spec_.userdata = this;
        spec_.callback = [](void* self, std::uint8_t* bytes, int byteCount) {
            static_cast<Device*>(self)->FillBuffer(
                {reinterpret_cast<float*>(bytes), static_cast<std::size_t>(byteCount) / sizeof(float)});
        };
        block_.SetFormat(spec_.channels, spec_.freq, spec_.samples, true);
    }

    /// Plays until `Close` is called. Opens the device again when it is lost, for example because the sound
    /// server has restarted. But SDL's own driver for PipeWire, which SDL 3 prefers, doesn't report a restart
    /// of PipeWire. The panel then stays silent until the user closes it and opens it again.
    void Run() {
        bool hasWarned = false;
        for (std::unique_lock guard(mutex_); player_;) {
            const int oldRemovalCount = removalCount;
            guard.unlock();
            const SDL_AudioDeviceID id = OpenDevice();
            if (id == 0 && !std::exchange(hasWarned, true))
                std::fputs("No sound device is available: the panel works without sound.\n", stderr);
            guard.lock();
            // Checks every 100 ms whether the device was lost, because its removal doesn't wake this thread.
            while (player_ && id != 0 && (removalCount == oldRemovalCount || !HasStopped(id)))
                stateChanged_.wait_for(guard, std::chrono::milliseconds(100));
            guard.unlock();
            CloseDevice(id);
            guard.lock();
            // Waits before the next attempt, so that all outputs can close the lost device. Otherwise SDL's
            // audio wouldn't start again, and SDL 3 would open a device without sound.
            PlaySilently(guard, Clock::now() + std::chrono::seconds(1));
        }
        SDL_TLSCleanup(); // frees the error messages of this thread
        const std::scoped_lock guard(mutex_);
        hasEnded_ = true;
        stateChanged_.notify_all();
    }

    /// Stops using the player, and waits up to a second until the device is closed.
    void Close() {
        std::unique_lock guard(mutex_);
        player_ = nullptr;
        stateChanged_.notify_all();
        stateChanged_.wait_for(guard, std::chrono::seconds(1), [this] { return hasEnded_; });
    }

    /// Handles an event of SDL. Counts removed output devices, including those that this program doesn't use.
    static int CountRemovals(void* /*data*/, SDL_Event* event) {
        if (event->type == SDL_AUDIODEVICEREMOVED && !event->adevice.iscapture)
            ++removalCount;
        return 0;
    }

private:
    /// Opens the device. Starts SDL's audio if no other output uses it, because only a new start finds a
    /// sound server that has restarted.
    SDL_AudioDeviceID OpenDevice() {
        const std::scoped_lock guard(audioMutex);
        if (audioUsers++ == 0)
            SDL_AudioInit(nullptr);
        // Updates the list in which SDL 3 looks for the device that SDL_AUDIO_DEVICE_NAME selects. SDL 3
        // itself only updates this list when it reports new devices, and these events are turned off.
        SDL_GetNumAudioDevices(0);
        // Enables the mouse events of `VoHostScreen` again, which SDL 3 has disabled.
        SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);
        const SDL_AudioDeviceID id = SDL_OpenAudioDevice(nullptr, 0, &spec_, nullptr, 0);
        SDL_PauseAudioDevice(id, 0);
        return id;
    }

    /// Closes the device that `OpenDevice` has returned, also if it is 0.
    static void CloseDevice(SDL_AudioDeviceID id) {
        const std::scoped_lock guard(audioMutex);
        SDL_CloseAudioDevice(id);
        if (--audioUsers == 0)
            SDL_AudioQuit();
    }

    /// Returns whether the device must be opened again after any output device was removed. SDL 3, which
    /// replaces SDL 2 on newer systems, can't tell, so the device is then always opened again. Its versions
    /// for programs that use SDL 2 have a patch number of at least 50.
    static bool HasStopped(SDL_AudioDeviceID id) {
        SDL_version version;
        SDL_GetVersion(&version);
        return version.patch >= 50 || SDL_GetAudioDeviceStatus(id) == SDL_AUDIO_STOPPED;
    }

    /// Runs the player without a device until `endTime`, so that meters in the panel still move.
    void PlaySilently(std::unique_lock<std::mutex>& guard, Clock::time_point endTime) {
        for (auto time = Clock::now(); player_ && time < endTime;) {
            player_->Render(block_);
            time += std::chrono::microseconds(1'000'000LL * spec_.samples / spec_.freq);
            stateChanged_.wait_until(guard, time, [this] { return !player_; });
        }
    }

    /// Renders the next interleaved samples. Called by the thread of SDL.
    void FillBuffer(std::span<float> interleaved) {
        const std::scoped_lock guard(mutex_);
        std::ranges::fill(interleaved, 0.0F);
        for (std::size_t writtenSamples = 0; player_ && writtenSamples < interleaved.size();) {
            const int remainingFrames =
                static_cast<int>(interleaved.size() - writtenSamples) / spec_.channels;
            const VoChannels block = block_.GetBlock(0, std::min(block_.GetLength(), remainingFrames));
            player_->Render(block);
            for (int frame = 0; frame < block.GetLength(); ++frame)
                for (int channel = 0; channel < spec_.channels; ++channel)
                    interleaved[writtenSamples++] = std::clamp(block[channel][frame], -kMaxLevel, kMaxLevel);
        }
    }

    static inline std::mutex audioMutex; ///< only one thread at a time may open or close devices
    static inline int audioUsers = 0;    ///< the number of outputs between `OpenDevice` and `CloseDevice`
    static inline std::atomic<int> removalCount = 0; ///< output devices removed so far

    SDL_AudioSpec spec_{};
    VoSampleBuffer block_; ///< rendered by the player, not interleaved yet
    std::mutex mutex_;     ///< protects the members below, and is held while the player renders
    std::condition_variable stateChanged_;
    VoHostPluginPlayer* player_; ///< null after `Close`
    bool hasEnded_ = false;
};

VoHostAudioOutput::VoHostAudioOutput(VoHostPluginPlayer& player) : player_(player) {
    player.GetFormatChangedEvent().Connect(*this, [this] {
        Close();
        player_.UpdateFormat();
        Open();
    });
    SilenceSoundSystems();
    [[maybe_unused]] static const bool hasStartedEvents = [] {
        // Never ends SDL's events, because a thread that hangs may use them later.
        SDL_InitSubSystem(SDL_INIT_EVENTS);
        // Turns off the events of new devices. Otherwise SDL 3 would list the devices in this thread, and the
        // panel would freeze while the thread of an output waits for a sound server that doesn't respond.
        SDL_EventState(SDL_AUDIODEVICEADDED, SDL_DISABLE);
        // All outputs share one event watch, which is never removed. When SDL 3 removes an event watch, it
        // also forgets all newer ones.
        SDL_AddEventWatch(Device::CountRemovals, nullptr);
        return true;
    }();
    Open();
}

void VoHostAudioOutput::Open() {
    device_ = std::make_shared<Device>(player_);
    std::thread([device = device_] { device->Run(); }).detach();
}

void VoHostAudioOutput::Close() {
    device_->Close();
}
