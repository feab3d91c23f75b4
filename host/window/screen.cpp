#include "host/window/screen.h"

#include <SDL2/SDL.h>
#include <cstdlib>
#include <ranges>
#include <utility>

namespace {

SDL_SystemCursor GetSystemCursor(VoStdCursor cursor) {
    switch (cursor) {
    case VoStdCursor::kWait:
        return SDL_SYSTEM_CURSOR_WAIT;
    case VoStdCursor::kCross:
    case VoStdCursor::kPen:
    case VoStdCursor::kEraser:
    case VoStdCursor::kSelection:
        return SDL_SYSTEM_CURSOR_CROSSHAIR;
    case VoStdCursor::kIBeam:
        return SDL_SYSTEM_CURSOR_IBEAM;
    case VoStdCursor::kLink:
        return SDL_SYSTEM_CURSOR_HAND;
    case VoStdCursor::kNo:
        return SDL_SYSTEM_CURSOR_NO;
    case VoStdCursor::kMove:
        return SDL_SYSTEM_CURSOR_SIZEALL;
    case VoStdCursor::kSize:
        return SDL_SYSTEM_CURSOR_SIZENWSE;
    case VoStdCursor::kArrowUpDown:
        return SDL_SYSTEM_CURSOR_SIZENS;
    case VoStdCursor::kArrowLeftRight:
        return SDL_SYSTEM_CURSOR_SIZEWE;
    default:
        return SDL_SYSTEM_CURSOR_ARROW;
    }
}

/// Returns whether a held key has been repeated again or released after this event. Such repetitions are
/// skipped, so that a busy program stops soon after the user has released the key.
bool IsOutdatedRepetition(const SDL_KeyboardEvent& event) {
    SDL_Event next;
    return event.repeat != 0 && SDL_PeepEvents(&next, 1, SDL_PEEKEVENT, SDL_KEYDOWN, SDL_KEYUP) > 0 &&
           next.key.keysym.sym == event.keysym.sym;
}

} // namespace

VoHostScreen::VoHostScreen(VoHostDesktop& desktop) : desktop_(desktop) {
    desktop.SetMinimizeHandler([this](VoControl& window) {
        if (const VoHostSystemWindow* systemWindow = FindSystemWindow(&window))
            SDL_MinimizeWindow(&systemWindow->GetSDLWindow());
    });
    desktop.SetWorkAreas(VoGetWorkAreas());
    SDL_StartTextInput();
}

VoHostScreen::~VoHostScreen() {
    desktop_.SetMinimizeHandler(nullptr);
    while (!windows_.empty())
        windows_.pop_back();
}

// Windows

VoHostSystemWindow* VoHostScreen::FindSystemWindow(const VoControl* control) const {
    const auto found = std::ranges::find(windows_, control, &VoHostSystemWindow::GetControl);
    return control && found != windows_.end() ? found->get() : nullptr;
}

VoHostSystemWindow* VoHostScreen::FindSystemWindow(std::uint32_t id) const {
    for (const auto& window : windows_)
        if (window->GetControl() && SDL_GetWindowID(&window->GetSDLWindow()) == id)
            return window.get();
    return nullptr;
}

VoHostSystemWindow* VoHostScreen::GetFocusedSystemWindow(const VoControl* control) const {
    VoHostSystemWindow* const window = FindSystemWindow(control);
    return window && window->IsMenu() ? GetFocusedSystemWindow(control->GetOwner()) : window;
}

void VoHostScreen::UpdateWindows() {
    const std::vector<VoControl*> visibleWindows = desktop_.GetVisibleWindows();
    // Closes the windows that are no longer visible. Starts at the end of the list, because owned windows
    // must be closed before their owners.
    for (auto window = windows_.end(); window != windows_.begin();)
        if (std::ranges::find(visibleWindows, (*--window)->GetControl()) == visibleWindows.end())
            window = windows_.erase(window);
    bool hasMenu = false, isWindowDragged = false;
    for (VoControl* control : visibleWindows) {
        VoHostSystemWindow* window = FindSystemWindow(control);
        if (window)
            window->UpdateFromDesktop();
        else
            window = windows_
                         .emplace_back(std::make_unique<VoHostSystemWindow>(
                             desktop_, *control, FindSystemWindow(control->GetOwner())))
                         .get();
        hasMenu = hasMenu || window->IsMenu();
        isWindowDragged = isWindowDragged || control->GetDraggedEdges();
    }
    // Captures the mouse in two cases:
    // - A menu is open. It must close when the user clicks anywhere else.
    // - A mouse button is held, because drags continue outside the window. Without the capture, SDL would end
    //   the X server's mouse grab if the click has also brought the window to the front.
    //
    // Drags of captions and edges need no capture, because the window manager handles them.
    SDL_CaptureMouse(hasMenu || (!heldButtons_.empty() && !isWindowDragged) ? SDL_TRUE : SDL_FALSE);
}

void VoHostScreen::MoveDialogsOntoChangedScreen() {
    if (!monitorChangeTime_ || Clock::now() - *monitorChangeTime_ < kVoWindowManagerSettleTime)
        return;
    monitorChangeTime_.reset();
    for (VoControl* window : desktop_.GetVisibleWindows())
        if (window->IsModal())
            window->SetWindowRect(
                VoMoveInto(desktop_.GetRestoredRect(*window), VoGetControlScreenWorkArea(window)));
}

void VoHostScreen::UpdateCursor() {
    if (std::exchange(cursor_, desktop_.GetCursor().standard) == desktop_.GetCursor().standard)
        return;
    SDL_Cursor* const oldCursor = SDL_GetCursor();
    SDL_SetCursor(SDL_CreateSystemCursor(GetSystemCursor(cursor_)));
    SDL_FreeCursor(oldCursor); // does nothing for the default cursor
}

// Input

bool VoHostScreen::HandleNextInput() {
    constexpr int kFrameTime = 15; // longest wait for input, in milliseconds
    // The largest step by which the desktop's clock advances, in milliseconds. Without this limit, timers
    // would catch up on hours in which the computer was asleep.
    constexpr int kMaxElapsedTime = 100;
    // The longest time for handling input before the next repaint. Without this limit, a busy panel would
    // never be repainted while the mouse moves, because events may arrive faster than the panel handles them.
    constexpr std::chrono::milliseconds kTimeLimit(50);
    // The time without focus after which the program counts as inactive. When the focus moves from one of its
    // windows to another, no window has the focus for a short time.
    constexpr std::chrono::milliseconds kFocusChangeTime(100);
    if (isClosed_)
        return false;
    // SDL 3, which replaces SDL 2 on newer systems, disables these events when a sound device opens.
    SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);
    if (VoHaveWorkAreasChanged()) {
        desktop_.SetWorkAreas(VoGetWorkAreas());
        monitorChangeTime_ = Clock::now();
    }
    MoveDialogsOntoChangedScreen();
    UpdateWindows();
    UpdateCursor();
    SDL_Event event;
    if (SDL_WaitEventTimeout(&event, kFrameTime)) {
        const auto endTime = Clock::now() + kTimeLimit;
        do {
            HandleEvent(event);
            desktop_.DeliverEvents();
        } while (!isClosed_ && Clock::now() < endTime && SDL_PollEvent(&event));
        HandleLastMove();
    }
    HandOverWindowDrag();
    const auto now = Clock::now();
    if (SDL_GetKeyboardFocus())
        lastFocus_ = now;
    desktop_.SetApplicationActive(now - lastFocus_ < kFocusChangeTime);
    const auto elapsedTime = std::chrono::duration_cast<std::chrono::milliseconds>(now - lastUpdate_);
    lastUpdate_ += elapsedTime;
    desktop_.AdvanceTime(static_cast<int>(std::min<std::int64_t>(elapsedTime.count(), kMaxElapsedTime)));
    return !isClosed_;
}

int VoHostScreen::ClickCounter::CountPress(VoClick button, VoPoint position, std::uint32_t time,
                                           int maxDistance) {
    constexpr std::uint32_t kDoubleClickTime = 500;
    const bool continuesSeries = button == lastButton && time - lastTime <= kDoubleClickTime &&
                                 VoIsNear(position, lastPosition, maxDistance);
    count = continuesSeries ? count + 1 : 1;
    lastButton = button;
    lastPosition = position;
    lastTime = time;
    return count;
}

void VoHostScreen::HandleMouseEvent(const VoX11MouseEvent& event) {
    for (const VoClick button : std::vector(heldButtons_))
        if (std::ranges::find(event.held, button) == event.held.end())
            ReleaseButton(button);
    const auto windowUnderMouse = std::ranges::find_if(windows_, [&](const auto& window) {
        return window->GetControl() && event.IsInWindow(window->GetSDLWindow());
    });
    if (windowUnderMouse == windows_.end())
        return;
    MoveMouse(**windowUnderMouse, event.position);
    if (!event.pressed)
        return;
    heldButtons_.push_back(*event.pressed);
    // Two taps of a finger are farther apart than two clicks of a mouse.
    const int distance = VoIsX11TouchScreenUsed((*windowUnderMouse)->GetSDLWindow()) ? 8 : 4;
    desktop_.PressButton(*event.pressed,
                         clickCounter_.CountPress(*event.pressed, desktop_.GetMousePosition(), event.time,
                                                  static_cast<int>(distance * GetScale())));
}

void VoHostScreen::HandleOrDelayMouseEvent(const VoX11MouseEvent& event) {
    const bool isMove = !event.pressed && event.held.size() == heldButtons_.size();
    // With Ctrl, the user may be drawing a curve, which must follow each movement of the mouse.
    const bool mayDraw = (desktop_.GetModifierKeys() & kVoControlHeld) != 0;
    if (isMove && !mayDraw) {
        lastMove_ = event;
        return;
    }
    HandleLastMove();
    HandleMouseEvent(event);
}

void VoHostScreen::HandleLastMove() {
    if (const auto move = std::exchange(lastMove_, std::nullopt)) {
        HandleMouseEvent(*move);
        desktop_.DeliverEvents();
    }
}

void VoHostScreen::MoveMouse(const VoHostSystemWindow& window, VoPoint pointInWindow) {
    const VoControl& control = *window.GetControl();
    const VoRect windowRect = desktop_.GetWindowRect(control);
    if (!control.GetDraggedEdges())
        desktop_.MoveMouse(VoPoint{windowRect.left, windowRect.top} + pointInWindow);
}

void VoHostScreen::HandOverWindowDrag() {
    // The user may release the button before the window manager has taken the mouse. The window manager
    // doesn't receive this release, so it needs a message.
    if (const VoHostSystemWindow* const window = FindSystemWindow(draggedWindowID_);
        window && !VoGetX11MousePositionIfDragging(window->GetSDLWindow())) {
        VoCancelX11WindowDrag(window->GetSDLWindow());
        draggedWindowID_ = 0;
    }
    for (const auto& window : windows_) {
        const VoControl* const control = window->GetControl();
        const std::optional<int> edges = control ? control->GetDraggedEdges() : std::nullopt;
        if (!edges)
            continue;
        // Asks the X server for the mouse position instead of waiting for a mouse event. SDL ends the mouse
        // grab when a window gets the focus or the mouse enters it. The server then no longer reports the
        // movements of a finger on a touch screen.
        const std::optional<VoPoint> mouse = VoGetX11MousePositionIfDragging(window->GetSDLWindow());
        const VoPoint dragStart = desktop_.GetMousePosition();
        if (mouse && VoIsNear(*mouse, dragStart, kVoMaxClickDistance))
            return; // the user may only want to click
        ReleaseButton(VoClick::kLeft);
        // Starts no drag if the user has already released the button. Otherwise the window manager would move
        // the window until the next click.
        if (mouse) {
            VoStartX11WindowDrag(window->GetSDLWindow(), dragStart, *edges);
            draggedWindowID_ = SDL_GetWindowID(&window->GetSDLWindow());
        }
    }
}

void VoHostScreen::ReleaseButton(VoClick button) {
    std::erase(heldButtons_, button);
    desktop_.ReleaseButton(button);
}

void VoHostScreen::HandleWindowEvent(VoHostSystemWindow& window, std::uint8_t event) {
    VoControl& control = *window.GetControl();
    switch (event) {
    case SDL_WINDOWEVENT_ENTER: // SDL may have missed a move of the window
    case SDL_WINDOWEVENT_MOVED:
    case SDL_WINDOWEVENT_SIZE_CHANGED:
    case SDL_WINDOWEVENT_MAXIMIZED:
    case SDL_WINDOWEVENT_RESTORED:
        return window.UpdateDesktopWindow();
    case SDL_WINDOWEVENT_EXPOSED:
        return window.Invalidate();
    case SDL_WINDOWEVENT_LEAVE:
        return desktop_.MoveMouseOutsideWindows();
    case SDL_WINDOWEVENT_FOCUS_GAINED:
        // Ends the mouse capture explicitly, because SDL 3 doesn't notice that the mouse is no longer
        // captured. Otherwise SDL 3 wouldn't capture the mouse again.
        SDL_CaptureMouse(SDL_FALSE);
        desktop_.SetApplicationActive(true);
        if (GetFocusedSystemWindow(desktop_.GetActiveWindow()) != &window)
            desktop_.ActivateWindowByUser(&control);
        return;
    case SDL_WINDOWEVENT_CLOSE:
        desktop_.ActivateWindowByUser(&control);
        if (desktop_.GetActiveWindow() == &control && control.CanClose())
            control.Close();
        return;
    default:
        return;
    }
}

void VoHostScreen::HandleEvent(const SDL_Event& event) {
    if (event.type == SDL_MOUSEMOTION)
        return; // the event of the X server has arrived before
    if (event.type == SDL_SYSWMEVENT) {
        if (const auto mouse = VoGetX11MouseEvent(event.syswm))
            HandleOrDelayMouseEvent(*mouse);
        return;
    }
    HandleLastMove();
    switch (event.type) {
    case SDL_QUIT:
        isClosed_ = true;
        break;
    case SDL_MOUSEWHEEL:
        if (event.wheel.y != 0) // 0 if the wheel was turned sideways
            desktop_.TurnWheel(event.wheel.y * 120);
        break;
    case SDL_WINDOWEVENT:
        if (VoHostSystemWindow* window = FindSystemWindow(event.window.windowID))
            HandleWindowEvent(*window, event.window.event);
        break;
    case SDL_KEYDOWN:
        if (!IsOutdatedRepetition(event.key))
            keyboard_.HandleEvent(event);
        break;
    default:
        keyboard_.HandleEvent(event);
        break;
    }
}
