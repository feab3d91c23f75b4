#pragma once

#include "host/window/keyboard.h"
#include "host/window/system_window.h"
#include "host/window/video.h"

#include <chrono>
#include <optional>

union SDL_Event;
struct SDL_MouseButtonEvent;
struct VoNativePress;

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
        std::uint8_t button = 0;
        VoPoint place;
        std::uint32_t time = 0; ///< milliseconds
        int count = 0;

        int Add(std::uint8_t pressed, VoPoint at, std::uint32_t now);
    };

    VoHostSystemWindow* Find(const VoControl* control) const;
    VoHostSystemWindow* Find(std::uint32_t id) const;
    /// The system's window that has the keyboard for one of the desktop's.
    VoHostSystemWindow* GetFocusHolder(const VoControl* control) const;
    void ShowWindows();
    void ShowCursor();
    void KeepFocus();
    void FetchLostWindows();
    void Handle(const SDL_Event& event);
    void HandlePress(const VoNativePress& press);
    void HandleButton(const SDL_MouseButtonEvent& event);
    void HandleWindow(VoHostSystemWindow& window, std::uint8_t event);
    void MoveMouse(const VoHostSystemWindow* under, VoPoint inside);

    VoHostDesktop& desktop_;
    VoHostKeyboard keyboard_{desktop_};
    const VoHostVideo video_;
    std::vector<std::unique_ptr<VoHostSystemWindow>> windows_; ///< owners first
    Clicks clicks_;
    std::optional<std::uint32_t> pressTime_; ///< when the hand pressed, where the server tells it
    VoLink<VoControl> dragged_;              ///< by the desktop, until the system's window manager takes over
    const VoHostSystemWindow* askedFocus_ = nullptr;
    using Clock = std::chrono::steady_clock;
    Clock::time_point now_ = Clock::now();
    Clock::time_point lastFocus_ = now_; ///< when one of our windows had it
    VoStdCursor cursor_ = VoStdCursor::kHollow;
    bool hasMoved_ = false; ///< a window, by hand
    bool isClosed_ = false;
};
