#pragma once

#include "graphics/alpha_mask.h"
#include "graphics/bitmap.h"
#include "gui/control/control.h"
#include "gui/control/window_manager.h"
#include "host/window/gui_lock.h"

#include <functional>
#include <memory>
#include <vector>

/// A source of user input: a script, or the computer's mouse and keyboard.
class VoHostInputSource {
public:
    virtual ~VoHostInputSource() = default;
    /// Waits for the next input and passes it to the desktop. Returns false when there is no more input.
    virtual bool HandleNextInput() = 0;
};

/// The host's window manager. It contains a desktop in memory with overlapping windows, a mouse, a keyboard
/// and a clock. `VoHostScreen` shows each desktop window in a system window at the same position.
class VoHostDesktop final : public VoWindowManager {
public:
    VoHostDesktop(VoWindowsConfiguration& configuration, VoHostGuiLock& guiLock)
        : configuration_(configuration), guiLock_(guiLock) {}
    ~VoHostDesktop() override = default;

    /// Sets the source from which `Run` and modal windows get the user's input. If it is null, modal windows
    /// close at once.
    void SetInputSource(VoHostInputSource* input) { inputSource_ = input; }
    /// Sets the work area of each screen, which is the part without taskbars. The main screen comes first. An
    /// empty list is ignored, because the only monitor may be switched off for some time.
    void SetWorkAreas(std::vector<VoRect> areas) {
        if (!areas.empty())
            workAreas_ = std::move(areas);
    }
    /// Embeds a desktop window in a window of the caller. The embedded window fills `area`, which is the part
    /// of the desktop that the caller's window shows. The user can't move, resize or close the embedded
    /// window. Its menus and dialogs open inside `area`.
    void EmbedWindow(VoControl& window, const VoRect& area);
    /// Sets the function that minimizes a window. If it is null, windows have no minimize button.
    void SetMinimizeHandler(std::function<void(VoControl&)> handler) {
        minimizeHandler_ = std::move(handler);
    }
    bool CanMinimize(const VoControl& window) const { return minimizeHandler_ && !window.GetOwner(); }
    void MinimizeWindow(VoControl& window) { minimizeHandler_(window); }
    /// Delivers all pending events, including those that their handlers post, and updates the layout of
    /// resized windows.
    void DeliverEvents();
    /// Calls `DeliverEvents` and then paints what has changed.
    void ProcessEvents();
    /// Handles input until no window is visible or the input ends.
    void Run();

    // User input. Points are in desktop coordinates.
    void MoveMouse(VoPoint point);
    /// Reports that the mouse has left all desktop windows. `MoveMouse` can't report this if a window of
    /// another program covers a desktop window at the mouse position.
    void MoveMouseOutsideWindows();
    /// Presses a mouse button. `clickCount` is the number of presses so far in a series of quick presses at
    /// the same position. Every second press is a double click.
    ///
    /// A press with a `clickCount` above 1 is ignored if the mouse is over another control than at the first
    /// press. Otherwise a double click could also hit a window that its first click has opened.
    void PressButton(VoClick button, int clickCount = 1);
    void PressButtonForDoubleClick(VoClick button) { PressButton(button, 2); }
    void ReleaseButton(VoClick button);
    /// Turns the mouse wheel by a whole notch or more. 120 is one notch away from the user.
    void TurnWheel(int delta);
    /// Presses a key (`VoKey`). `isRepeat` is true if the key is held and the keyboard repeats the press.
    void PressKey(std::uint32_t key, bool isRepeat = false);
    void ReleaseKey(std::uint32_t key);
    void TypeCharacter(char16_t character);
    /// Sets which modifier keys are held (`VoModifier` bits).
    void SetModifierKeys(std::uint8_t modifiers);
    /// Activates a window like a click on it, which also closes open menus. If a modal window blocks
    /// `window`, the modal window stays active. If `window` is null, handles a click outside all windows.
    void ActivateWindowByUser(VoControl* window);
    /// Sets whether the user works in this program. While the user works in another program, the active
    /// window looks and behaves like an inactive one.
    void SetApplicationActive(bool isActive);
    /// Advances the clock and runs all timers that are due in this time.
    void AdvanceTime(int milliseconds);

    /// Returns the visible windows, from the bottom one to the top one.
    std::vector<VoControl*> GetVisibleWindows() const;
    VoControl* GetActiveWindow() const { return activeWindow_; }
    VoPoint GetMousePosition() const { return mousePosition_; }
    /// Returns the smallest rectangle that contains all visible windows.
    VoRect GetVisibleWindowBounds() const;
    /// Returns the image of a part of the desktop. It is transparent where there is no window.
    VoBitmap TakeScreenshot(const VoRect& area);
    /// Returns the image of a whole window, including parts that other windows cover.
    const VoBitmap& GetWindowBitmap(const VoControl& window) { return FindDesktopWindow(window).bitmap; }
    /// Returns the window's shape if it has changed since the last call, otherwise null.
    const VoAlphaMask* TakeNewShape(const VoControl& window);
    /// Returns the rectangles of a window that were repainted since the last call.
    std::vector<VoRect> TakePaintedRects(const VoControl& window) {
        return std::exchange(FindDesktopWindow(window).paintedRects, {});
    }

    VoRect GetScreenWorkArea(const VoPoint* point) override;
    void CreateNativeWindow(VoControl& window, VoPoint position, VoPoint size) override;
    void DestroyNativeWindow(VoControl& window) override;
    void SetWindowOwner(VoControl& window, VoControl* owner) override;
    void SetWindowShape(VoControl& window, VoAlphaMask&& shape) override;
    void MoveWindow(VoControl& window, VoPoint position) override;
    void ResizeWindow(VoControl& window, VoPoint size) override;
    void SetWindowRect(VoControl& window, const VoRect& rectangle) override;
    void MaximizeWindow(VoControl& window) override;
    /// Restores the position and size that the window had before it was maximized.
    void UnmaximizeWindow(VoControl& window);
    VoRect GetRestoredRect(const VoControl& window) override;
    /// Moves and resizes a window after the user has moved, resized or maximized its system window.
    void OnWindowPlacedByUser(VoControl& window, const VoRect& rectangle, bool isMaximized);
    VoRect GetWindowRect(const VoControl& window) override;
    bool IsWindowVisible(const VoControl& window) override;
    bool IsWindowMaximized(const VoControl& window) override;
    void ShowWindow(VoControl& window) override;
    void HideWindow(VoControl& window) override;
    void ActivateWindow(VoControl& window) override;
    void RunModalLoop(VoControl& window) override;
    void EndModalLoop(VoControl& window, int result) override;
    void NoWindowVisible() override {}
    void WakeUp() override;
    void InvalidateRect(VoControl& window, const VoRect& rectangle) override;
    void UpdateNow(VoControl& window) override;
    void SetMouseCapture(VoControl& window, bool isCaptured) override;
    void SetCursor(const VoControl&, const VoCursor& cursor) override { cursor_ = cursor; }
    const VoCursor& GetCursor() const { return cursor_; }
    VoPoint GetCursorScreenPosition() override { return mousePosition_; }
    VoPoint GetCursorWindowPosition(const VoControl& window) override;
    void SetHoverTracking(VoControl& window, bool isOn) override;
    std::uint8_t GetModifierKeys() override { return modifiers_; }
    void SetTimer(VoControl& control, std::optional<int> milliseconds) override;

private:
    struct Window {
        VoControl* control;
        VoRect rectangle;
        VoRect normalRect; ///< rectangle to restore after the window was maximized
        bool isVisible = false;
        bool isMaximized = false;
        bool needsSync = false; ///< moved or resized, but the control isn't notified yet
        VoBitmap bitmap = {};
        VoAlphaMask shape = {};
        bool hasNewShape = false;
        VoRect embeddedRect = {}; ///< the window's rectangle if it is embedded, otherwise empty
        std::vector<VoRect> dirtyRects = {};
        std::vector<VoRect> paintedRects = {};
    };
    struct Timer {
        VoLink<VoControl> control;
        int interval;
        std::int64_t nextTime;
    };

    Window& FindDesktopWindow(const VoControl& window);
    Window* FindWindowAt(VoPoint point);
    void ApplyWindowRect(Window& window, const VoRect& rectangle);
    void PaintWindow(Window& window);
    static void CompositeWindow(const Window& window, VoBitmap& target, VoPoint position);
    /// Returns the modal window that blocks input to `window`, or null.
    VoControl* GetBlockingWindow(VoControl& window) const;
    /// Sends input to a window unless a modal window blocks it.
    void SendInputEvent(VoControl& window, VoInputEvent event);
    VoControl* GetMouseTargetWindow();
    void SendMouseEvent(VoInputKind kind, int wheel = 0);
    void SendKeyEvent(VoInputKind kind, std::uint32_t key, bool isRepeat = false);
    void SetActiveWindow(VoControl* window);

    VoWindowsConfiguration& configuration_;
    VoHostGuiLock& guiLock_;
    /// The user-interface thread, which creates the desktop.
    const std::thread::id uiThread_ = std::this_thread::get_id();
    /// The number of events that `DeliverEvents` still has to deliver. It doesn't increase when other threads
    /// post events. Otherwise `DeliverEvents` might never return.
    int pendingEvents_ = 0;
    VoHostInputSource* inputSource_ = nullptr;
    std::function<void(VoControl&)> minimizeHandler_;
    std::vector<VoRect> workAreas_{{0, 0, 1919, 1079}};
    std::vector<std::unique_ptr<Window>> windowStack_; ///< from bottom to top
    VoLink<VoControl> activeWindow_;
    bool isApplicationActive_ = true;
    VoLink<VoControl> captureWindow_;
    VoLink<VoControl> hoveredWindow_;
    VoLink<VoControl> firstClickedControl_; ///< control that got the first click of a double click
    VoPoint mousePosition_;
    std::uint8_t modifiers_ = 0;
    VoCursor cursor_;
    std::int64_t currentTime_ = 0; ///< milliseconds
    std::vector<Timer> timers_;
    std::vector<VoControl*> modalWindows_;      ///< modal windows, the topmost last
    std::vector<VoControl*> endedModalWindows_; ///< modal windows whose loops are about to return
};
