#pragma once

#include "host/window/desktop.h"
#include "host/window/sound_loop.h"

#include <chrono>
#include <memory>

struct SDL_Window;
union SDL_Event;

/// The use of the machine's screen. Raises when there is none.
struct VoHostVideo {
    VoHostVideo();
    ~VoHostVideo();
    VoHostVideo(const VoHostVideo&) = delete;
    VoHostVideo& operator=(const VoHostVideo&) = delete;
};

/// Shows a desktop on the machine's screen, in a window of its own that the first of the desktop's windows fills,
/// and hands it what a person does there.
class VoHostScreen final : public VoHostInput {
public:
    VoHostScreen(VoHostDesktop& desktop, VoControl& first);
    ~VoHostScreen() override;

    bool HandleNext() override;
    const VoControl* GetScreenWindow() const override { return first_; }
    void SetScreenState(ScreenState state) override;

private:
    void Handle(const SDL_Event& event);
    void HandleKey(std::uint32_t key, std::uint32_t scancode, bool isDown);
    /// The desktop's part that is to be seen lies where the system has put the window.
    void FollowWindow();
    VoRect MakeRoom(const VoRect& window);
    void AskForPlace();
    void LimitSize();
    void Present();
    /// Which part of the window the system may drag, as our own captions and borders say.
    int HitTest(VoPoint point) const;

    VoHostDesktop& desktop_;
    VoLink<VoControl> first_;
    const VoHostVideo video_;
    SDL_Window* window_ = nullptr;
    VoRect area_; ///< of the window, on the screen
    VoPoint minimal_;
    VoRect asked_;                ///< where the first of the desktop's windows last wanted to be
    VoPoint floating_;            ///< room that the other windows last needed
    std::optional<VoRect> small_; ///< the window's own place while it is larger for them
    std::chrono::steady_clock::time_point now_ = std::chrono::steady_clock::now();
    VoStdCursor cursor_ = VoStdCursor::kHollow;
    bool isClosed_ = false;
};

/// Where windows can lie on the machine's screen.
VoRect VoGetScreenArea();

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
