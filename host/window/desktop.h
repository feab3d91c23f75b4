#pragma once

#include "graphics/alpha_mask.h"
#include "graphics/bitmap.h"
#include "gui/control/control.h"
#include "gui/control/window_manager.h"
#include "host/window/gui_lock.h"

#include <functional>
#include <memory>
#include <vector>

/// What a person does, one thing after the other: a script or a screen.
class VoHostInput {
public:
    virtual ~VoHostInput() = default;
    /// Waits for what comes next and does it, by the desktop's operations. False when nothing more comes.
    virtual bool HandleNext() = 0;
};

/// The host's windows: a desktop in memory, on which windows lie over one another, with a mouse, a keyboard
/// and a clock that others move. A screen shows each window in one of the system's, at the same place.
class VoHostDesktop final : public VoWindowManager {
public:
    VoHostDesktop(VoWindowsConfiguration& windows, VoHostGuiLock& lock) : windows_(windows), lock_(lock) {}
    ~VoHostDesktop() override = default;

    /// Null: modal windows are closed at once.
    void SetInput(VoHostInput* input) { input_ = input; }
    /// Where windows can lie: the free part of each screen, the main one first.
    void SetWorkAreas(std::vector<VoRect> areas) { workAreas_ = std::move(areas); }
    /// For those who show a part of the desktop in a window of their own: this one fills it, whatever its user does, and
    /// what it opens stays inside.
    void Embed(VoControl& window, const VoRect& place);
    /// Puts a window away until the person fetches it again. Empty where nobody could.
    void SetMinimize(std::function<void(VoControl&)> minimize) { minimize_ = std::move(minimize); }
    bool CanMinimize(const VoControl& window) const { return minimize_ && !window.GetOwner(); }
    void MinimizeWindow(VoControl& window) { minimize_(window); }
    /// Delivers all events, with those that come of them, and lays out what they ask for.
    void Deliver();
    /// And paints what changed.
    void Settle();
    /// Handles input until no window is to be seen.
    void Run();

    // What a person does. Points lie on the desktop.
    void MoveMouse(VoPoint point);
    /// It is on none of these windows, though one may lie there.
    void LeaveMouse();
    /// Of presses that come quickly, one after the other in one place, every second is a double click. All of
    /// them belong to what got the first: what opens, appears or moves under the mouse meanwhile gets none.
    void PressButton(VoClick button, int count = 1);
    void DoubleClickButton(VoClick button) { PressButton(button, 2); }
    void ReleaseButton(VoClick button);
    void TurnWheel(int delta);
    /// `isRepeat`: it was pressed before, and is still held.
    void PressKey(std::uint32_t key, bool isRepeat = false);
    void ReleaseKey(std::uint32_t key);
    void TypeCharacter(char16_t character);
    /// `VoModifier` keys that are held from now on.
    void HoldKeys(std::uint8_t modifiers);
    /// The person turns to a window, or to none. Menus end by it, and a modal window may keep what it has.
    void ActivateByHand(VoControl* window);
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
    /// All that a window shows.
    const VoBitmap& GetPicture(const VoControl& window) { return Find(window).picture; }
    /// Its shape, when that is another one since the last call.
    const VoAlphaMask* TakeShape(const VoControl& window);
    /// Rectangles of a window that were painted anew since the last call.
    std::vector<VoRect> TakeChanges(const VoControl& window) {
        return std::exchange(Find(window).changes, {});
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
    /// Back to the place and size before.
    void UnmaximizeWindow(VoControl& window);
    VoRect GetNormalRect(const VoControl& window) override;
    /// The person has put the window there, by means of the system's.
    void PlaceByHand(VoControl& window, const VoRect& rectangle, bool isMaximized);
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
    VoPoint GetCursorScreenPosition() override { return mouse_; }
    VoPoint GetCursorWindowPosition(const VoControl& window) override;
    void SetHoverTracking(VoControl& window, bool isOn) override;
    std::uint8_t GetModifierKeys() override { return modifiers_; }
    void SetTimer(VoControl& control, std::optional<int> milliseconds) override;

private:
    struct Window {
        VoControl* control;
        VoRect rectangle;
        VoRect normal; ///< while it isn't maximized
        bool isVisible = false;
        bool isMaximized = false;
        bool hasMoved = false; ///< its control hasn't heard of it yet
        VoBitmap picture = {};
        VoAlphaMask shape = {};
        bool hasNewShape = false;
        VoRect place = {}; ///< of an embedded one
        std::vector<VoRect> dirty = {};
        std::vector<VoRect> changes = {};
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
    /// The modal window that keeps input from another.
    VoControl* GetKeeper(VoControl& window) const;
    /// Hands input to a window, unless a modal one keeps it away.
    void Send(VoControl& window, VoInputEvent event);
    VoControl* GetMouseTarget();
    void SendMouse(VoInputKind kind, int wheel = 0);
    void SendKey(VoInputKind kind, std::uint32_t key, bool isRepeat = false);
    void SetActive(VoControl* window);

    VoWindowsConfiguration& windows_;
    VoHostGuiLock& lock_;
    const std::thread::id thread_ = std::this_thread::get_id(); ///< the user interface's
    int awaited_ = 0;                                           ///< events up to the last one of that thread
    VoHostInput* input_ = nullptr;
    std::function<void(VoControl&)> minimize_;
    std::vector<VoRect> workAreas_{{0, 0, 1919, 1079}};
    std::vector<std::unique_ptr<Window>> stack_; ///< the lowest first
    VoLink<VoControl> active_;
    bool isInFront_ = true;
    VoLink<VoControl> captured_;
    VoLink<VoControl> hovered_;
    VoLink<VoControl> pressed_; ///< got the first of the presses that come quickly
    VoPoint mouse_;
    std::uint8_t modifiers_ = 0;
    VoCursor cursor_;
    std::int64_t now_ = 0; ///< milliseconds
    std::vector<Timer> timers_;
    std::vector<VoControl*> loops_;      ///< modal windows, the uppermost last
    std::vector<VoControl*> endedLoops_; ///< those whose loops return next
};
