#pragma once

#include "host/window/keyboard.h"
#include "host/window/system_window.h"
#include "host/window/video.h"
#include "host/window/x11_window.h"

#include <chrono>

union SDL_Event;

/// The connection between the desktop and the computer's screens, mouse and keyboard. Shows the desktop
/// windows and passes the user's input to the desktop.
class VoHostScreen final : public VoHostInputSource {
public:
    explicit VoHostScreen(VoHostDesktop& desktop);
    ~VoHostScreen() override;

    /// Returns the scale factor for the user interface, which is above 1 on high-resolution monitors.
    double GetScale() const { return video_.GetScale(); }
    bool HandleNextInput() override;

private:
    /// Counts quick presses of one button at almost the same position.
    struct ClickCounter {
        VoClick lastButton = VoClick::kLeft;
        VoPoint lastPosition;
        std::uint32_t lastTime = 0; ///< milliseconds
        int count = 0;

        int CountPress(VoClick button, VoPoint position, std::uint32_t time, int maxDistance);
    };

    VoHostSystemWindow* FindSystemWindow(const VoControl* control) const;
    VoHostSystemWindow* FindSystemWindow(std::uint32_t id) const;
    /// Returns the system window that has the keyboard focus while `control` is the active window. For a
    /// menu, this is the window that has opened it, because menus never get the focus.
    VoHostSystemWindow* GetFocusedSystemWindow(const VoControl* control) const;
    void UpdateWindows();
    /// Moves open dialogs onto the screen after a monitor was rotated or unplugged. A dialog that the user
    /// can't reach would still block the other windows.
    void MoveDialogsOntoChangedScreen();
    void UpdateCursor();
    void HandleEvent(const SDL_Event& event);
    void HandleWindowEvent(VoHostSystemWindow& window, std::uint8_t event);
    void HandleMouseEvent(const VoX11MouseEvent& event);
    /// Keeps a move in `lastMove_` until another kind of input follows or `HandleNextInput` returns. The next
    /// move replaces it. Handles all other mouse events at once, and also moves while Ctrl is held.
    void HandleOrDelayMouseEvent(const VoX11MouseEvent& event);
    void HandleLastMove();
    void MoveMouse(const VoHostSystemWindow& window, VoPoint pointInWindow);
    /// Lets the window manager continue a drag of a caption or an edge.
    void HandOverWindowDrag();
    void ReleaseButton(VoClick button);

    VoHostDesktop& desktop_;
    VoHostKeyboard keyboard_{desktop_};
    const VoHostVideo video_;
    std::vector<std::unique_ptr<VoHostSystemWindow>> windows_; ///< owners before the windows they own
    ClickCounter clickCounter_;
    std::vector<VoClick> heldButtons_;
    /// The latest move of the mouse without Ctrl, until it is handled. A busy program skips the earlier
    /// moves. Otherwise it would continue to follow them long after the user has stopped.
    std::optional<VoX11MouseEvent> lastMove_;
    std::uint32_t draggedWindowID_ = 0; ///< the window that the window manager drags, or 0
    using Clock = std::chrono::steady_clock;
    Clock::time_point lastUpdate_ = Clock::now();
    Clock::time_point lastFocus_ = lastUpdate_; ///< last time when a window of this program had the focus
    /// The time when the monitors changed, until the open dialogs have moved onto the screen.
    std::optional<Clock::time_point> monitorChangeTime_;
    VoStdCursor cursor_ = VoStdCursor::kHollow;
    bool isClosed_ = false;
};
