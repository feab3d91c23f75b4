#pragma once

#include "graphics/alpha_mask.h"
#include "graphics/bitmap.h"
#include "gui/control/control.h"
#include "gui/control/window_manager.h"
#include "host/window/gui_lock.h"

#include <memory>
#include <vector>

/// What a person does, one thing after the other: a script or a screen.
class VoHostInput {
public:
    virtual ~VoHostInput() = default;
    /// Waits for what comes next and does it, by the desktop's operations. False when nothing more comes.
    virtual bool HandleNext() = 0;

    /// The window that the machine's screen shows in one of its own. The system can put that away or let it
    /// fill the screen. Null without a screen.
    virtual const VoControl* GetScreenWindow() const { return nullptr; }
    enum class ScreenState { kNormal, kMaximized, kMinimized };
    virtual void SetScreenState(ScreenState) {}
};

/// The host's windows: a desktop in memory, on which windows lie over one another, with a mouse, a keyboard
/// and a clock that others move. What a screen shows is a picture of it.
class VoHostDesktop final : public VoWindowManager {
public:
    VoHostDesktop(VoWindowsConfiguration& windows, VoHostGuiLock& lock) : windows_(windows), lock_(lock) {}
    ~VoHostDesktop() override = default;

    /// Null: modal windows are closed at once.
    void SetInput(VoHostInput* input) { input_ = input; }
    /// Where windows can lie.
    const VoRect& GetRoom() const { return room_; }
    void SetRoom(const VoRect& room) { room_ = workArea_ = room; }
    /// Where menus and dialogs can: on a screen, in what the first window takes of it.
    void SetWorkArea(const VoRect& area) { workArea_ = area; }
    /// Delivers all events, lays out what they ask for, and paints what changed.
    void Settle();
    /// Handles input until no window is to be seen.
    void Run();

    // What a person does. Points lie on the desktop.
    void MoveMouse(VoPoint point);
    void PressButton(VoClick button);
    void ReleaseButton(VoClick button);
    /// The second press of a double click.
    void DoubleClickButton(VoClick button);
    void TurnWheel(int delta);
    void PressKey(std::uint32_t key);
    void ReleaseKey(std::uint32_t key);
    void TypeCharacter(char16_t character);
    /// `VoModifier` keys that are held from now on.
    void HoldKeys(std::uint8_t modifiers);
    /// Whether the person uses these windows, or those of another program, when none of these is active.
    void SetInFront(bool isInFront);
    /// The clock moves on. Timers tick, each as often as its time comes.
    void PassTime(int milliseconds);

    /// Those to be seen, the lowest first.
    std::vector<VoControl*> GetShownWindows() const;
    VoControl* GetActiveWindow() const { return active_; }
    VoPoint GetMouse() const { return mouse_; }
    /// The smallest part of the desktop that holds all windows.
    VoRect GetShownRect() const;
    /// A part of the desktop as it is to be seen, transparent where no window lies.
    VoBitmap TakePicture(const VoRect& part);
    /// Rectangles of the desktop that were painted anew since the last call.
    std::vector<VoRect> TakeChanges() { return std::exchange(changes_, {}); }

    VoRect GetScreenWorkArea(const VoPoint* point) override;
    void CreateNativeWindow(VoControl& window, VoPoint position, VoPoint size) override;
    void DestroyNativeWindow(VoControl& window) override;
    void SetWindowOwner(VoControl& window, VoControl* owner) override;
    void SetWindowShape(VoControl& window, VoAlphaMask&& shape) override;
    void MoveWindow(VoControl& window, VoPoint position) override;
    void ResizeWindow(VoControl& window, VoPoint size) override;
    void SetWindowRect(VoControl& window, const VoRect& rectangle) override;
    void MaximizeWindow(VoControl& window) override;
    bool IsScreenWindow(const VoControl& window) const {
        return input_ && input_->GetScreenWindow() == &window;
    }
    /// Only that of a screen can go away until the person fetches it again.
    void MinimizeScreenWindow() { input_->SetScreenState(VoHostInput::ScreenState::kMinimized); }
    /// Back to the place and size before.
    void UnmaximizeWindow(VoControl& window);
    VoRect GetWindowRect(const VoControl& window) override;
    bool IsWindowVisible(const VoControl& window) override;
    bool IsWindowMaximized(const VoControl& window) override;
    void ShowWindow(VoControl& window) override;
    void HideWindow(VoControl& window) override;
    void ActivateWindow(VoControl& window) override;
    void RunModalLoop(VoControl& window) override;
    void EndModalLoop(VoControl& window, int result) override;
    void NoWindowVisible() override {}
    void WakeUp() override { windows_.WakeUp(); }
    void InvalidateRect(VoControl& window, const VoRect& rectangle) override;
    void UpdateNow(VoControl& window) override;
    void SetMouseCapture(VoControl& window, bool isCaptured) override;
    void SetCursor(const VoControl&, const VoCursor& cursor) override { cursor_ = cursor; }
    const VoCursor& GetCursor() const { return cursor_; }
    VoPoint GetCursorScreenPosition() override { return mouse_; }
    VoPoint GetCursorWindowPosition(const VoControl& window) override;
    void SetHoverTracking(VoControl& window, bool isOn) override;
    std::uint8_t GetModifierKeys() override { return modifiers_; }
    void SetTimer(VoControl& control, std::optional<int> milliseconds) override;

private:
    struct Window {
        VoControl* control;
        VoRect rectangle;
        VoRect restored = {}; ///< before it was maximized
        bool isVisible = false;
        bool isMaximized = false;
        bool hasMoved = false; ///< its control hasn't heard of it yet
        VoBitmap picture = {};
        VoAlphaMask shape = {};
        std::vector<VoRect> dirty = {};
    };
    struct Timer {
        VoLink<VoControl> control;
        int interval;
        std::int64_t next;
    };

    Window& Find(const VoControl& window);
    Window* FindAt(VoPoint point);
    void Place(Window& window, const VoRect& rectangle);
    void Paint(Window& window);
    static void Compose(const Window& window, VoBitmap& picture, VoPoint place);
    /// Hands input to a window, unless a modal one keeps it away.
    void Send(VoControl& window, VoInputEvent event);
    void SendMouse(VoInputKind kind, int wheel = 0);
    void SendKey(VoInputKind kind, std::uint32_t key);
    void SetActive(VoControl* window);
    void ActivateByPress(VoControl* window);

    VoWindowsConfiguration& windows_;
    VoHostGuiLock& lock_;
    VoHostInput* input_ = nullptr;
    VoRect room_{0, 0, 1919, 1079};
    VoRect workArea_ = room_;
    std::vector<std::unique_ptr<Window>> stack_; ///< the lowest first
    VoLink<VoControl> active_;
    bool isInFront_ = true;
    VoLink<VoControl> captured_;
    VoLink<VoControl> hovered_;
    VoPoint mouse_;
    std::uint8_t modifiers_ = 0;
    VoCursor cursor_;
    std::int64_t now_ = 0; ///< milliseconds
    std::vector<Timer> timers_;
    std::vector<VoControl*> endedLoops_; ///< modal windows whose loops return next
    std::vector<VoRect> changes_;
};
