#pragma once

#include "core/module/host_interface.h"
#include "core/text/string.h"
#include "gui/control/style.h"

#include <memory>

class VoAlphaMask;
class VoControl;

/// The interface through which the host provides system windows, timers and modal loops. The host passes the
/// input of each window to the window's `DispatchEvent`. All functions except `WakeUp` must be called on the
/// user-interface thread. Rectangles are in desktop coordinates unless a comment says otherwise.
class VoWindowManager : public VoObject {
public:
    /// Returns whether the mouse also hovers over the transparent parts of a control.
    virtual bool IgnoresShapeForHover() { return false; }
    /// Returns whether windows are resized continuously while the user drags their border.
    virtual bool ResizesDuringDrag() { return true; }
    /// Returns the work area of the screen that contains the point, or of the main screen if `point` is null.
    /// The work area excludes taskbars and is never empty.
    virtual VoRect GetScreenWorkArea(const VoPoint* point) = 0;

    virtual void CreateNativeWindow(VoControl& window, VoPoint position, VoPoint size) = 0;
    virtual void DestroyNativeWindow(VoControl& window) = 0;
    virtual void WindowLaidOut(VoControl&) {}
    virtual void SetWindowOwner(VoControl& window, VoControl* owner) = 0;
    virtual void CaptionChanged(VoControl&) {}
    virtual void SetWindowShape(VoControl&, VoAlphaMask&&) {}

    // Positions and sizes. Moving or resizing the system window doesn't change the position and size that the
    // control stores. The window manager updates them later by calling `SyncWithNativeWindow`.
    virtual void MoveWindow(VoControl& window, VoPoint position) = 0;
    virtual void ResizeWindow(VoControl& window, VoPoint size) = 0;
    virtual void SetWindowRect(VoControl& window, const VoRect& rectangle) = 0;
    virtual void MaximizeWindow(VoControl& window) = 0;
    virtual VoRect GetWindowRect(const VoControl& window) = 0;
    virtual bool IsWindowVisible(const VoControl& window) = 0;
    virtual bool IsWindowMaximized(const VoControl& window) = 0;

    virtual void ShowWindow(VoControl& window) = 0;
    virtual void HideWindow(VoControl& window) = 0;
    virtual void ActivateWindow(VoControl& window) = 0;
    /// Handles input, timers and events until the loop of the window ends. Releases the GUI lock during this
    /// time.
    virtual void RunModalLoop(VoControl& window) = 0;
    /// Stores the result in the window and ends its loop.
    virtual void EndModalLoop(VoControl& window, int result) = 0;
    /// Called when the last visible window has been hidden.
    virtual void NoWindowVisible() {}
    /// Notifies the user-interface thread that events are waiting. Any thread may call it, so it must not
    /// wait for a lock that the user-interface thread holds for long.
    virtual void WakeUp() = 0;

    /// Draws a frame at the future bounds of a window while the user drags its border. Null removes the
    /// frame.
    virtual void DrawTrackingFrame(VoControl&, const VoRect*) {}
    /// Requests a repaint of a rectangle, which is in the coordinates of the window. `UpdateNow` paints all
    /// requested rectangles immediately.
    virtual void InvalidateRect(VoControl& window, const VoRect& rectangle) = 0;
    virtual void UpdateNow(VoControl& window) = 0;

    /// Starts or ends the mouse capture. A window that has captured the mouse gets all mouse events.
    virtual void SetMouseCapture(VoControl& window, bool isCaptured) = 0;
    virtual void SetCursor(const VoControl& control, const VoCursor& cursor) = 0;
    virtual VoPoint GetCursorScreenPosition() = 0;
    virtual VoPoint GetCursorWindowPosition(const VoControl& window) = 0;
    /// Sets whether `OnMouseLeave` is called when the mouse leaves the window.
    virtual void SetHoverTracking(VoControl& window, bool isOn) = 0;
    /// Returns the modifier keys that are held, as `VoModifier` bits.
    virtual std::uint8_t GetModifierKeys() = 0;
    /// Starts a timer that calls the control's `OnTimer` repeatedly, and replaces the control's previous
    /// timer. If there is no interval, only stops the previous timer.
    virtual void SetTimer(VoControl& control, std::optional<int> milliseconds) = 0;
    /// Returns the bounds that the window gets when the user restores it from the maximized state.
    virtual VoRect GetRestoredRect(const VoControl& window) { return GetWindowRect(window); }
};

/// Returns the window manager of the host. It exists as long as there are controls.
inline VoWindowManager& VoGetWindowManager() {
    return *VoGetWindowsConfiguration()->GetWindowManager();
}
