#include "host/window/screen.h"

#include "host/window/native_window.h"

#include <SDL2/SDL.h>
#include <cstdlib>
#include <ranges>
#include <utility>

namespace {

/// Nothing for further buttons, such as those of a thumb.
std::optional<VoClick> GetButton(std::uint8_t button) {
    switch (button) {
    case SDL_BUTTON_LEFT:
        return VoClick::kLeft;
    case SDL_BUTTON_RIGHT:
        return VoClick::kRight;
    case SDL_BUTTON_MIDDLE:
        return VoClick::kMiddle;
    default:
        return std::nullopt;
    }
}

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
        if (std::ranges::find(shown, (*--window)->GetControl()) == shown.end()) {
            if (askedFocus_ == window->get())
                askedFocus_ = nullptr;
            window = windows_.erase(window);
        }
    bool hasMenu = false;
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
    }
    // A click on something else closes a menu, wherever it is.
    SDL_CaptureMouse(hasMenu ? SDL_TRUE : SDL_FALSE);
}

void VoHostScreen::ShowCursor() {
    if (std::exchange(cursor_, desktop_.GetCursor().standard) == desktop_.GetCursor().standard)
        return;
    SDL_Cursor* const old = SDL_GetCursor();
    SDL_SetCursor(SDL_CreateSystemCursor(GetSystemCursor(cursor_)));
    SDL_FreeCursor(old); // the default one stays whatever is asked
}

/// The window that the desktop's keys go to has the system's focus, as long as another program hasn't got it.
void VoHostScreen::KeepFocus() {
    constexpr std::chrono::milliseconds kPatience(
        100); // the system may be on the way to another of our windows
    SDL_Window* const focus = SDL_GetKeyboardFocus();
    if (focus)
        lastFocus_ = Clock::now();
    const bool isInFront = Clock::now() - lastFocus_ < kPatience;
    desktop_.SetInFront(isInFront);
    const VoHostSystemWindow* const wanted = GetFocusHolder(desktop_.GetActiveWindow());
    if (!wanted || std::exchange(askedFocus_, wanted) == wanted || &wanted->GetNative() == focus)
        return;
    if (!isInFront)
        SDL_FlashWindow(&wanted->GetNative(), SDL_FLASH_UNTIL_FOCUSED);
    else
        SDL_RaiseWindow(&wanted->GetNative());
}

/// Dialogs that were dragged too far come back as soon as they are let go.
void VoHostScreen::FetchLostWindows() {
    if (!hasMoved_ || SDL_GetGlobalMouseState(nullptr, nullptr) != 0)
        return;
    hasMoved_ = false;
    for (VoControl* control : desktop_.GetShownWindows()) {
        const VoRect place = desktop_.GetWindowRect(*control);
        if (control->GetOwner() && !desktop_.IsWindowMaximized(*control))
            desktop_.MoveWindow(*control, {place.left, place.top});
    }
}

// Input

bool VoHostScreen::HandleNext() {
    constexpr int kFrame = 15;                         // milliseconds
    constexpr int kLongest = 100;                      // a machine that was asleep has missed nothing
    constexpr std::chrono::milliseconds kPatience(50); // a mouse may move faster than a busy panel follows
    if (isClosed_)
        return false;
    SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE); // SDL 3 forgets it with each sound device that opens
    FetchLostWindows();
    ShowWindows();
    ShowCursor();
    KeepFocus();
    SDL_Event event;
    if (SDL_WaitEventTimeout(&event, kFrame)) {
        const auto end = Clock::now() + kPatience;
        do {
            Handle(event);
            desktop_.Deliver();
        } while (!isClosed_ && Clock::now() < end && SDL_PollEvent(&event));
    } else if (SDL_GetMouseState(nullptr, nullptr) != 0 && !windows_.empty()) {
        VoTellLostReleases(windows_.front()->GetNative());
    }
    const auto now = Clock::now();
    const auto passed = std::chrono::duration_cast<std::chrono::milliseconds>(now - now_);
    now_ += passed;
    desktop_.PassTime(static_cast<int>(std::min<std::int64_t>(passed.count(), kLongest)));
    return !isClosed_;
}

int VoHostScreen::Clicks::Add(std::uint8_t pressed, VoPoint at, std::uint32_t now) {
    constexpr std::uint32_t kQuick = 500;
    constexpr int kNear = 4;
    const VoPoint way = at - place;
    const bool follows =
        pressed == button && now - time <= kQuick && std::abs(way.x) <= kNear && std::abs(way.y) <= kNear;
    count = follows ? count + 1 : 1;
    button = pressed;
    place = at;
    time = now;
    return count;
}

void VoHostScreen::MoveMouse(const VoHostSystemWindow* under, VoPoint inside) {
    if (!under || !under->GetControl())
        return;
    const VoRect place = desktop_.GetWindowRect(*under->GetControl());
    const VoPoint mouse = VoPoint{place.left, place.top} + inside;
    if (!dragged_)
        return desktop_.MoveMouse(mouse);
    // A click on a caption is no drag.
    constexpr int kStill = 3;
    const VoPoint way = mouse - desktop_.GetMouse();
    if (std::abs(way.x) <= kStill && std::abs(way.y) <= kStill)
        return;
    const VoLink<VoControl> dragged = std::exchange(dragged_, nullptr);
    const std::optional<int> edges = dragged->GetDraggedEdges();
    const VoHostSystemWindow* const own = Find(dragged);
    if (!edges || !own)
        return desktop_.MoveMouse(mouse);
    desktop_.ReleaseButton(VoClick::kLeft);
    VoHandOverDrag(own->GetNative(), desktop_.GetMouse(), *edges);
}

void VoHostScreen::HandlePress(const VoNativePress& press) {
    pressTime_ = press.time;
    const auto window =
        std::ranges::find_if(windows_, [&](const auto& own) { return press.IsIn(own->GetNative()); });
    if (window != windows_.end())
        MoveMouse(window->get(), press.place);
}

void VoHostScreen::HandleButton(const SDL_MouseButtonEvent& event) {
    const std::optional<VoClick> button = GetButton(event.button);
    if (!button)
        return;
    if (event.type == SDL_MOUSEBUTTONUP) {
        dragged_ = nullptr;
        return desktop_.ReleaseButton(*button);
    }
    const std::uint32_t time = std::exchange(pressTime_, {}).value_or(event.timestamp);
    desktop_.PressButton(*button, clicks_.Add(event.button, desktop_.GetMouse(), time));
    const VoHostSystemWindow* const window = Find(event.windowID);
    dragged_ = window && window->GetControl()->GetDraggedEdges() ? window->GetControl() : nullptr;
}

void VoHostScreen::HandleWindow(VoHostSystemWindow& window, std::uint8_t event) {
    VoControl& control = *window.GetControl();
    switch (event) {
    case SDL_WINDOWEVENT_MOVED:
        hasMoved_ = true;
        return window.Follow();
    case SDL_WINDOWEVENT_SIZE_CHANGED:
    case SDL_WINDOWEVENT_MAXIMIZED:
    case SDL_WINDOWEVENT_RESTORED:
        return window.Follow();
    case SDL_WINDOWEVENT_EXPOSED:
        return window.Redraw();
    case SDL_WINDOWEVENT_LEAVE:
        return desktop_.LeaveMouse();
    case SDL_WINDOWEVENT_FOCUS_GAINED:
        askedFocus_ = nullptr;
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
    case SDL_MOUSEMOTION:
        MoveMouse(Find(event.motion.windowID), {event.motion.x, event.motion.y});
        break;
    case SDL_SYSWMEVENT: // comes before what is made of it
        if (const auto press = VoGetPress(event.syswm))
            HandlePress(*press);
        for (const auto& window : windows_)
            if (VoIsNewState(event.syswm, window->GetNative()))
                window->FollowState();
        break;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
        HandleButton(event.button);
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
