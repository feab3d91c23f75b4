#pragma once

#include "host/window/keyboard.h"
#include "host/window/system_window.h"
#include "host/window/video.h"

#include <chrono>

union SDL_Event;
struct VoNativeMouse;

/// Shows the desktop's windows on the machine's screens, and hands it what a person does there.
class VoHostScreen final : public VoHostInput {
public:
    explicit VoHostScreen(VoHostDesktop& desktop);
    ~VoHostScreen() override;

    /// Of things that people should see as large as they were designed.
    double GetScale() const { return video_.GetScale(); }
    bool HandleNext() override;

private:
    /// Presses that follow quickly, in one place.
    struct Clicks {
        VoClick button = VoClick::kLeft;
        VoPoint place;
        std::uint32_t time = 0; ///< milliseconds
        int count = 0;

        int Add(VoClick pressed, VoPoint at, std::uint32_t now);
    };

    VoHostSystemWindow* Find(const VoControl* control) const;
    VoHostSystemWindow* Find(std::uint32_t id) const;
    /// The system's window that has the keyboard for one of the desktop's.
    VoHostSystemWindow* GetFocusHolder(const VoControl* control) const;
    void ShowWindows();
    void ShowCursor();
    void Handle(const SDL_Event& event);
    void HandleWindow(VoHostSystemWindow& window, std::uint8_t event);
    void HandleMouse(const VoNativeMouse& mouse);
    void MoveMouse(const VoHostSystemWindow& window, VoPoint inside);
    /// Lets the window manager continue a drag of a caption or an edge.
    void HandOverDrag();
    void ReleaseButton(VoClick button);

    VoHostDesktop& desktop_;
    VoHostKeyboard keyboard_{desktop_};
    const VoHostVideo video_;
    std::vector<std::unique_ptr<VoHostSystemWindow>> windows_; ///< owners first
    Clicks clicks_;
    std::vector<VoClick> held_;
    std::uint32_t handedOver_ = 0; ///< the window whose drag the window manager continues
    using Clock = std::chrono::steady_clock;
    Clock::time_point now_ = Clock::now();
    Clock::time_point lastFocus_ = now_; ///< when one of our windows had it
    VoStdCursor cursor_ = VoStdCursor::kHollow;
    bool isClosed_ = false;
};
