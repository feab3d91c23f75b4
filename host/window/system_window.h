#pragma once

#include "host/window/desktop.h"

struct SDL_Window;

/// Shows one of the desktop's windows in one of the system's, at the same place.
class VoHostSystemWindow {
public:
    /// It lies above the window of its owner, if there is one.
    VoHostSystemWindow(VoHostDesktop& desktop, VoControl& control, const VoHostSystemWindow* owner);
    ~VoHostSystemWindow();
    VoHostSystemWindow(const VoHostSystemWindow&) = delete;
    VoHostSystemWindow& operator=(const VoHostSystemWindow&) = delete;

    /// Null when it has ended.
    VoControl* GetControl() const { return control_; }
    SDL_Window& GetNative() const { return *window_; }
    /// Menus have no place among the windows of the system: no frame, no focus, nobody who moves them.
    bool IsMenu() const { return isMenu_; }

    /// Takes over what the desktop has changed.
    void Update();
    /// Tells the desktop where the system has put the window.
    void Follow();
    /// The system has lost what it showed.
    void Redraw() { isDrawn_ = false; }

private:
    void LimitSize();
    void Draw();

    VoHostDesktop& desktop_;
    const VoLink<VoControl> control_;
    const bool isMenu_;
    SDL_Window* window_ = nullptr;
    VoRect asked_; ///< the system may refuse, so it is asked once
    bool isMaximized_ = false;
    bool isDrawn_ = false;
    VoPoint minimal_, maximal_;
    VoString caption_;
};
