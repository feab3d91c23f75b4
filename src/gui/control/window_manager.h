#pragma once

#include "core/module/host_interface.h"
#include "core/text/string.h"
#include "gui/control/style.h"

#include <memory>

class VoAlphaMask;
class VoControl;

/// The host's windows, timers and modal loop. It hands a window's input to the window's `DispatchEvent`. All
/// of it happens on the user-interface thread, except `WakeUp`. Rectangles lie on the desktop.
class VoWindowManager : public VoObject {
public:
    /// Whether the pointer hovers a control whatever its shape.
    virtual bool HoversWithoutShape() { return false; }
    /// Whether a window follows while its border is dragged.
    virtual bool ResizesLive() { return true; }
    /// Of the screen that a point lies on, or of the main one. Never empty.
    virtual VoRect GetScreenWorkArea(const VoPoint* point) = 0;

    virtual void CreateNativeWindow(VoControl& window, VoPoint position, VoPoint size) = 0;
    virtual void DestroyNativeWindow(VoControl& window) = 0;
    virtual void WindowLaidOut(VoControl&) {}
    virtual void SetWindowOwner(VoControl& window, VoControl* owner) = 0;
    virtual void CaptionChanged(VoControl&) {}
    virtual void SetWindowShape(VoControl&, VoAlphaMask&&) {}

    // A window that changed its place or size hears of it by `SyncWithNativeWindow`, a little later.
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
    /// Runs input, timers and events until the window's loop is ended. The GUI lock isn't held meanwhile.
    virtual void RunModalLoop(VoControl& window) = 0;
    /// Stores the result in the window before its loop ends.
    virtual void EndModalLoop(VoControl& window, int result) = 0;
    /// The last visible window is gone.
    virtual void NoWindowVisible() {}
    /// Events wait. Any thread calls this; it takes no lock that the user-interface thread holds for long.
    virtual void WakeUp() = 0;

    /// A frame where a window would go that doesn't resize live; null removes it.
    virtual void DrawTrackingFrame(VoControl&, const VoRect*) {}
    /// A rectangle of the window is to be painted again, later or, by `UpdateNow`, at once.
    virtual void InvalidateRect(VoControl& window, const VoRect& rectangle) = 0;
    virtual void UpdateNow(VoControl& window) = 0;

    /// All mouse events go to the window while it is captured.
    virtual void SetMouseCapture(VoControl& window, bool isCaptured) = 0;
    virtual void SetCursor(const VoControl& control, const VoCursor& cursor) = 0;
    virtual VoPoint GetCursorScreenPosition() = 0;
    virtual VoPoint GetCursorWindowPosition(const VoControl& window) = 0;
    /// While on, a pointer that leaves the window calls its `OnMouseLeave`.
    virtual void SetHoverTracking(VoControl& window, bool isOn) = 0;
    /// `VoModifier` bits.
    virtual std::uint8_t GetModifierKeys() = 0;
    /// Calls the control's `OnTimer` again and again. It replaces the control's timer; nothing stops it.
    virtual void SetTimer(VoControl& control, std::optional<int> milliseconds) = 0;
    /// Where a window lies while it isn't maximized.
    virtual VoRect GetNormalRect(const VoControl& window) { return GetWindowRect(window); }
};

/// Where there are controls, the host has given one.
inline VoWindowManager& VoGetWindowManager() {
    return *VoGetWindowsConfiguration()->GetWindowManager();
}
