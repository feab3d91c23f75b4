#pragma once

#include "host/window/desktop.h"

#include <chrono>
#include <optional>

struct SDL_Window;

/// The time that the window manager needs to end a drag or to arrange its windows on changed monitors. In
/// measurements, KWin needed up to 150 ms.
constexpr std::chrono::milliseconds kVoWindowManagerSettleTime(300);

/// A system window (SDL, X11) that shows a desktop window of `VoHostDesktop` at the same position.
class VoHostSystemWindow {
public:
    /// Opens a system window that shows `control`. It stays above the system window `owner`, which may be
    /// null.
    VoHostSystemWindow(VoHostDesktop& desktop, VoControl& control, const VoHostSystemWindow* owner);
    ~VoHostSystemWindow();
    VoHostSystemWindow(const VoHostSystemWindow&) = delete;
    VoHostSystemWindow& operator=(const VoHostSystemWindow&) = delete;

    /// Returns the desktop window that this system window shows, or null if it has been destroyed.
    VoControl* GetControl() const { return control_; }
    SDL_Window& GetSDLWindow() const { return *window_; }
    /// Returns whether the window is a menu. The window manager ignores menus: they get no frame and no
    /// focus, and the user can't move them.
    bool IsMenu() const { return isMenu_; }

    /// Updates the system window after the desktop window has changed, for example its size or its contents.
    void UpdateFromDesktop();
    /// Updates the desktop window after the system window was moved or resized.
    void UpdateDesktopWindow();
    /// Makes the next `UpdateFromDesktop` draw the whole window, because the system has lost its contents.
    void Invalidate() { hasValidContents_ = false; }

private:
    void FitToChangedScreen();
    void UpdateSizeLimits();
    void Draw();

    VoHostDesktop& desktop_;
    const VoLink<VoControl> control_;
    const bool isMenu_;
    SDL_Window* window_ = nullptr;
    /// The rectangle that was last requested from the window manager. It isn't requested again, even if the
    /// window manager has refused it.
    VoRect requestedRect_;
    bool isMaximized_ = false;
    bool hasValidContents_ = false;
    VoPoint minSize_, maxSize_;
    int screenHeight_; ///< height of the screen's work area
    /// The time when `screenHeight_` changed, or when the user last held the mouse button after the change.
    /// Empty if the window has already been adapted to this height.
    std::optional<std::chrono::steady_clock::time_point> screenChangeTime_;
    VoString caption_;
};
