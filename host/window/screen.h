#pragma once

#include "host/window/desktop.h"
#include "host/window/sound_loop.h"

#include <chrono>
#include <memory>

struct SDL_Window;
union SDL_Event;

/// Shows a desktop on the machine's screen, in a window of its own that the first of the desktop's windows fills,
/// and hands it what a person does there.
class VoHostScreen final : public VoHostInput {
public:
    /// Raises when there is no screen.
    VoHostScreen(VoHostDesktop& desktop, VoControl& first);
    ~VoHostScreen() override;

    bool HandleNext() override;
    const VoControl* GetScreenWindow() const override { return first_; }
    void SetScreenState(ScreenState state) override;

private:
    struct Quit {
        ~Quit();
    };

    void Handle(const SDL_Event& event);
    void HandleKey(std::uint32_t key, std::uint32_t scancode, bool isDown);
    void FollowSize();
    void Present();
    /// Which part of the window the system may drag, as our own captions and borders say.
    int HitTest(VoPoint point) const;

    VoHostDesktop& desktop_;
    VoLink<VoControl> first_;
    Quit quit_;
    SDL_Window* window_ = nullptr;
    std::chrono::steady_clock::time_point now_ = std::chrono::steady_clock::now();
    VoStdCursor cursor_ = VoStdCursor::kHollow;
    bool isClosed_ = false;
};

/// How many times larger than designed things have to be on this machine's screen: 1, 1.5, 2 and so on.
double VoGetScreenScale();

/// Lets a sound loop run at its own speed, heard where the machine has a sound device.
class VoHostSpeaker {
public:
    explicit VoHostSpeaker(VoHostSoundLoop& loop);
    ~VoHostSpeaker();
    VoHostSpeaker(const VoHostSpeaker&) = delete;
    VoHostSpeaker& operator=(const VoHostSpeaker&) = delete;

private:
    std::uint32_t device_ = 0;
    VoThread silent_; ///< takes the sound where there is no device
};
