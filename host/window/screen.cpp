#include "host/window/screen.h"

#include "host/window/native_window.h"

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

} // namespace

VoHostScreen::VoHostScreen(VoHostDesktop& desktop) : desktop_(desktop) {
    desktop.SetMinimize([this](VoControl& window) {
        if (const VoHostSystemWindow* shown = Find(&window))
            SDL_MinimizeWindow(&shown->GetNative());
    });
    desktop.SetWorkAreas(video_.GetWorkAreas());
    SDL_StartTextInput();
}

VoHostScreen::~VoHostScreen() {
    desktop_.SetMinimize(nullptr);
    while (!windows_.empty())
        windows_.pop_back();
}

// Windows

VoHostSystemWindow* VoHostScreen::Find(const VoControl* control) const {
    const auto found = std::ranges::find(windows_, control, &VoHostSystemWindow::GetControl);
    return control && found != windows_.end() ? found->get() : nullptr;
}

VoHostSystemWindow* VoHostScreen::Find(std::uint32_t id) const {
    for (const auto& window : windows_)
        if (window->GetControl() && SDL_GetWindowID(&window->GetNative()) == id)
            return window.get();
    return nullptr;
}

VoHostSystemWindow* VoHostScreen::GetFocusHolder(const VoControl* control) const {
    VoHostSystemWindow* const window = Find(control);
    return window && window->IsMenu() ? GetFocusHolder(control->GetOwner()) : window;
}

void VoHostScreen::ShowWindows() {
    const std::vector<VoControl*> shown = desktop_.GetShownWindows();
    // The last ones go first: they are owned by the others.
    for (auto window = windows_.end(); window != windows_.begin();)
        if (std::ranges::find(shown, (*--window)->GetControl()) == shown.end())
            window = windows_.erase(window);
    bool hasMenu = false, isMoved = false;
    for (VoControl* control : shown) {
        VoHostSystemWindow* window = Find(control);
        if (window)
            window->Update();
        else
            window = windows_
                         .emplace_back(std::make_unique<VoHostSystemWindow>(desktop_, *control,
                                                                            Find(control->GetOwner())))
                         .get();
        hasMenu = hasMenu || window->IsMenu();
        isMoved = isMoved || control->GetDraggedEdges();
    }
    // A click on something else closes a menu, wherever it is. What is dragged follows the mouse beside the window, too:
    // SDL lets go of it when a press has brought the window to the front. Whole windows are left to the window manager.
    SDL_CaptureMouse(hasMenu || (!held_.empty() && !isMoved) ? SDL_TRUE : SDL_FALSE);
}

void VoHostScreen::ShowCursor() {
    if (std::exchange(cursor_, desktop_.GetCursor().standard) == desktop_.GetCursor().standard)
        return;
    SDL_Cursor* const old = SDL_GetCursor();
    SDL_SetCursor(SDL_CreateSystemCursor(GetSystemCursor(cursor_)));
    SDL_FreeCursor(old); // the default one stays whatever is asked
}

// Input

bool VoHostScreen::HandleNext() {
    constexpr int kFrame = 15;                         // milliseconds
    constexpr int kLongest = 100;                      // a machine that was asleep has missed nothing
    constexpr std::chrono::milliseconds kPatience(50); // a mouse may move faster than a busy panel follows
    constexpr std::chrono::milliseconds kBetweenWindows(100); // the focus is on its way from one to the next
    if (isClosed_)
        return false;
    SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE); // SDL 3 forgets it with each sound device that opens
    ShowWindows();
    ShowCursor();
    SDL_Event event;
    if (SDL_WaitEventTimeout(&event, kFrame)) {
        const auto end = Clock::now() + kPatience;
        do {
            Handle(event);
            desktop_.Deliver();
        } while (!isClosed_ && Clock::now() < end && SDL_PollEvent(&event));
    }
    HandOverDrag();
    const auto now = Clock::now();
    if (SDL_GetKeyboardFocus())
        lastFocus_ = now;
    desktop_.SetInFront(now - lastFocus_ < kBetweenWindows);
    const auto passed = std::chrono::duration_cast<std::chrono::milliseconds>(now - now_);
    now_ += passed;
    desktop_.PassTime(static_cast<int>(std::min<std::int64_t>(passed.count(), kLongest)));
    return !isClosed_;
}

int VoHostScreen::Clicks::Add(VoClick pressed, VoPoint at, std::uint32_t now) {
    constexpr std::uint32_t kQuick = 500;
    constexpr int kNear = 4;
    const bool follows = pressed == button && now - time <= kQuick && VoIsNear(at, place, kNear);
    count = follows ? count + 1 : 1;
    button = pressed;
    place = at;
    time = now;
    return count;
}

void VoHostScreen::HandleMouse(const VoNativeMouse& mouse) {
    for (const VoClick button : std::vector(held_))
        if (std::ranges::find(mouse.held, button) == mouse.held.end())
            ReleaseButton(button);
    const auto under = std::ranges::find_if(
        windows_, [&](const auto& own) { return own->GetControl() && mouse.IsIn(own->GetNative()); });
    if (under == windows_.end())
        return;
    MoveMouse(**under, mouse.place);
    if (!mouse.pressed)
        return;
    held_.push_back(*mouse.pressed);
    desktop_.PressButton(*mouse.pressed, clicks_.Add(*mouse.pressed, desktop_.GetMouse(), mouse.time));
}

void VoHostScreen::MoveMouse(const VoHostSystemWindow& window, VoPoint inside) {
    const VoControl& control = *window.GetControl();
    const VoRect place = desktop_.GetWindowRect(control);
    if (!control.GetDraggedEdges())
        desktop_.MoveMouse(VoPoint{place.left, place.top} + inside);
}

void VoHostScreen::HandOverDrag() {
    // The user may release the button before the window manager has taken the mouse. The window manager doesn't
    // receive this release, so it needs a message.
    if (const VoHostSystemWindow* const moved = Find(handedOver_);
        moved && !VoGetDragPosition(moved->GetNative())) {
        VoCancelDrag(moved->GetNative());
        handedOver_ = 0;
    }
    for (const auto& window : windows_) {
        const VoControl* const control = window->GetControl();
        const std::optional<int> edges = control ? control->GetDraggedEdges() : std::nullopt;
        if (!edges)
            continue;
        // SDL releases the pointer when a window gets the focus or the mouse. The server then reports no
        // more movements of a finger, but still knows its position.
        const std::optional<VoPoint> mouse = VoGetDragPosition(window->GetNative());
        const VoPoint start = desktop_.GetMouse();
        if (mouse && VoIsNear(*mouse, start, kVoClickWay)) // a click on a caption isn't a drag
            return;
        ReleaseButton(VoClick::kLeft);
        // If the button was already released, the window manager would move the window until the
        // next click.
        if (mouse) {
            VoHandOverDrag(window->GetNative(), start, *edges);
            handedOver_ = SDL_GetWindowID(&window->GetNative());
        }
    }
}

void VoHostScreen::ReleaseButton(VoClick button) {
    std::erase(held_, button);
    desktop_.ReleaseButton(button);
}

void VoHostScreen::HandleWindow(VoHostSystemWindow& window, std::uint8_t event) {
    VoControl& control = *window.GetControl();
    switch (event) {
    case SDL_WINDOWEVENT_ENTER: // SDL doesn't hear of a first move into the corner of the screen
    case SDL_WINDOWEVENT_MOVED:
    case SDL_WINDOWEVENT_SIZE_CHANGED:
    case SDL_WINDOWEVENT_MAXIMIZED:
    case SDL_WINDOWEVENT_RESTORED:
        return window.Follow();
    case SDL_WINDOWEVENT_EXPOSED:
        return window.Redraw();
    case SDL_WINDOWEVENT_LEAVE:
        return desktop_.LeaveMouse();
    case SDL_WINDOWEVENT_FOCUS_GAINED:
        SDL_CaptureMouse(SDL_FALSE); // it is free by now, but SDL 3 would still take it for captured
        desktop_.SetWorkAreas(video_.GetWorkAreas());
        desktop_.SetInFront(true);
        if (GetFocusHolder(desktop_.GetActiveWindow()) != &window)
            desktop_.ActivateByHand(&control);
        return;
    case SDL_WINDOWEVENT_CLOSE:
        desktop_.ActivateByHand(&control);
        if (desktop_.GetActiveWindow() == &control && control.CanClose())
            control.Close();
        return;
    default:
        return;
    }
}

void VoHostScreen::Handle(const SDL_Event& event) {
    switch (event.type) {
    case SDL_QUIT:
        isClosed_ = true;
        break;
    case SDL_SYSWMEVENT:
        if (const auto mouse = VoGetNativeMouse(event.syswm))
            HandleMouse(*mouse);
        break;
    case SDL_MOUSEWHEEL:
        desktop_.TurnWheel(event.wheel.y * 120);
        break;
    case SDL_DISPLAYEVENT:
        desktop_.SetWorkAreas(video_.GetWorkAreas());
        break;
    case SDL_WINDOWEVENT:
        if (VoHostSystemWindow* window = Find(event.window.windowID))
            HandleWindow(*window, event.window.event);
        break;
    default:
        keyboard_.Handle(event);
        break;
    }
}
