#include "host/window/system_window.h"

#include "core/error/exception.h"
#include "host/window/x11_window.h"

#include <SDL2/SDL.h>

namespace {

SDL_Window* CreateSDLWindow(const VoRect& rectangle, bool isMenu, bool isOwned) {
    // Menus don't use SDL's flag for popup menus. SDL 3, which replaces SDL 2 on newer systems, would place
    // such windows relative to another window.
    SDL_SetHint(SDL_HINT_X11_FORCE_OVERRIDE_REDIRECT, isMenu ? "1" : "0");
    SDL_SetHint(SDL_HINT_X11_WINDOW_TYPE, isMenu    ? "_NET_WM_WINDOW_TYPE_POPUP_MENU"
                                          : isOwned ? "_NET_WM_WINDOW_TYPE_DIALOG"
                                                    : "");
    // System windows have no border, because desktop windows draw their own captions and borders.
    const std::uint32_t flags =
        SDL_WINDOW_HIDDEN | SDL_WINDOW_BORDERLESS | (isMenu ? 0U : std::uint32_t{SDL_WINDOW_RESIZABLE});
    SDL_Window* const window = SDL_CreateWindow("", rectangle.left, rectangle.top, rectangle.GetWidth(),
                                                rectangle.GetHeight(), flags);
    // Resets the hints, because the program may create other windows with SDL.
    SDL_SetHint(SDL_HINT_X11_FORCE_OVERRIDE_REDIRECT, "0");
    SDL_SetHint(SDL_HINT_X11_WINDOW_TYPE, "");
    if (!window)
        VoThrow(VoString::FromUTF8(std::string("The window can't be opened: ") + SDL_GetError()));
    return window;
}

} // namespace

VoHostSystemWindow::VoHostSystemWindow(VoHostDesktop& desktop, VoControl& control,
                                       const VoHostSystemWindow* owner)
    : desktop_(desktop), control_(&control), isMenu_(control.GetControlType() == VoControlType::kMenu),
      screenHeight_(VoGetControlScreenWorkArea(&control).GetHeight()) {
    requestedRect_ = desktop.GetRestoredRect(control);
    window_ = CreateSDLWindow(requestedRect_, isMenu_, owner != nullptr);
    VoDisableTouchEvents(*window_);
    if (owner)
        VoSetX11WindowOwner(*window_, *owner->window_);
    if (!owner && !isMenu_) {
        // Moves the window down and to the right until it doesn't cover the caption of another window.
        const int step = control.ScaleHeight(30);
        const VoPoint topLeft = {requestedRect_.left, requestedRect_.top};
        const VoRect screen = desktop.GetScreenWorkArea(&topLeft);
        VoRect rectangle = requestedRect_;
        while (const auto coveredTopLeft = VoFindCoveredWindow(*window_, rectangle)) {
            const VoRect shifted = VoMakeRectAt(*coveredTopLeft + VoPoint{step, step}, rectangle.GetSize());
            const VoRect shiftedOnScreen = VoMoveInto(shifted, screen);
            if (shiftedOnScreen.left != shifted.left) // no space left on the screen
                break;
            rectangle = shiftedOnScreen;
        }
        if (rectangle != requestedRect_)
            desktop.MoveWindow(control, {rectangle.left, rectangle.top});
    }
    UpdateFromDesktop();
    SDL_ShowWindow(window_);
}

VoHostSystemWindow::~VoHostSystemWindow() {
    SDL_DestroyWindow(window_);
}

void VoHostSystemWindow::UpdateFromDesktop() {
    if (!control_)
        return;
    if (caption_ != control_->GetCaption()) {
        caption_ = control_->GetCaption();
        SDL_SetWindowTitle(window_, caption_.ToUTF8().c_str());
    }
    FitToChangedScreen();
    UpdateSizeLimits();
    const VoRect rectangle = desktop_.GetWindowRect(*control_);
    const bool isMaximized = desktop_.IsWindowMaximized(*control_);
    const bool hasChanged = isMaximized != isMaximized_;
    if (hasChanged)
        isMaximized ? SDL_MaximizeWindow(window_) : SDL_RestoreWindow(window_);
    // Requests the new rectangle. If the window has just been maximized, the window manager chooses the
    // rectangle itself. If it has just been restored, the window manager may not know the rectangle, because
    // the window may have been maximized when it opened.
    if (rectangle != requestedRect_ && !(hasChanged && isMaximized))
        VoSetX11WindowRect(*window_, rectangle);
    isMaximized_ = isMaximized;
    requestedRect_ = rectangle;
    if (const VoAlphaMask* shape = desktop_.TakeNewShape(*control_))
        VoSetX11WindowShape(*window_, *shape);
    Draw();
}

/// Updates the smallest and the largest size of the window, which depend on its contents.
///
/// A maximized window has no minimal height, so that the window manager can fit it to a smaller screen. Its
/// limits then don't change until it is restored. Otherwise some window managers would restore it to the size
/// of the screen.
void VoHostSystemWindow::UpdateSizeLimits() {
    constexpr int kUnlimited = 32'767;
    if (isMenu_)
        return;
    const VoControlOptions& options = control_->GetOptions();
    const VoPoint size = control_->GetCurrentSize();
    VoPoint minimal = VoMax(control_->GetMinimalSize(), {1, 1});
    if (isMaximized_)
        minimal.y = 1;
    const VoPoint maximal = {options.isResizableX ? kUnlimited : std::max(size.x, minimal.x),
                             options.isResizableY ? kUnlimited : std::max(size.y, minimal.y)};
    if ((minSize_ == minimal && maxSize_ == maximal) || (isMaximized_ && minimal.y >= minSize_.y))
        return;
    minSize_ = minimal;
    maxSize_ = maximal;
    VoSetX11WindowSizeLimits(*window_, minimal, maximal);
}

void VoHostSystemWindow::UpdateDesktopWindow() {
    if (!control_)
        return;
    VoPoint size;
    SDL_GetWindowSize(window_, &size.x, &size.y);
    requestedRect_ = VoMakeRectAt(VoGetX11WindowPosition(*window_), size);
    isMaximized_ = VoIsX11WindowMaximized(*window_);
    desktop_.OnWindowPlacedByUser(*control_, requestedRect_, isMaximized_);
}

/// Adapts the height of the window if its screen has another height than before, because the user has moved
/// the window or changed the monitor. On a smaller screen, long contents get a scroll bar
/// (`VoScrollingColumnLayout`). On a larger one, the window grows until its contents fit. A window that gets
/// another size also moves onto the screen completely.
void VoHostSystemWindow::FitToChangedScreen() {
    if (isMenu_)
        return;
    const VoRect screen = VoGetControlScreenWorkArea(control_);
    const auto now = std::chrono::steady_clock::now();
    if (std::exchange(screenHeight_, screen.GetHeight()) != screen.GetHeight()) {
        screenChangeTime_ = now;
        // Reduces the minimal height at once, so that the window manager can fit the window to a smaller
        // screen itself.
        if (control_->GetMinimalSize().y > screen.GetHeight())
            control_->ResetStyleSizes();
    }
    if (screenChangeTime_ && VoGetX11MousePositionIfDragging(*window_))
        screenChangeTime_ = now;
    // If the host resized the window earlier, some window managers would ignore the new size, and KWin would
    // no longer keep the window in its half of the screen.
    if (!screenChangeTime_ || now - *screenChangeTime_ < kVoWindowManagerSettleTime)
        return;
    screenChangeTime_.reset();
    const VoPoint oldSize = desktop_.GetRestoredRect(*control_).GetSize();
    control_->ResetStyleSizes();
    const VoRect rectangle = desktop_.GetRestoredRect(*control_);
    const VoPoint size = {std::min(rectangle.GetWidth(), screen.GetWidth()),
                          std::min(rectangle.GetHeight(), screen.GetHeight())};
    if (size != oldSize)
        control_->SetWindowRect(VoMoveInto(VoMakeRectAt({rectangle.left, rectangle.top}, size), screen));
}

void VoHostSystemWindow::Draw() {
    const VoBitmap& bitmap = desktop_.GetWindowBitmap(*control_);
    std::vector<VoRect> changedRects = desktop_.TakePaintedRects(*control_);
    if (!std::exchange(hasValidContents_, true))
        changedRects = {bitmap.GetBounds()};
    if (changedRects.empty())
        return;
    SDL_Surface* const surface = SDL_GetWindowSurface(window_);
    const std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)> source(
        SDL_CreateRGBSurfaceWithFormatFrom(const_cast<VoColor*>(bitmap.GetRow(0).data()), // only read by SDL
                                           bitmap.GetWidth(), bitmap.GetHeight(), 32, bitmap.GetWidth() * 4,
                                           SDL_PIXELFORMAT_RGB888),
        SDL_FreeSurface);
    if (!surface || !source)
        VoThrow("The color depth of the screen isn't supported: set it to 24 bits.");
    std::vector<SDL_Rect> updatedRects;
    for (const VoRect& changedRect : changedRects) {
        SDL_Rect part = {changedRect.left, changedRect.top, changedRect.GetWidth(), changedRect.GetHeight()};
        SDL_BlitSurface(source.get(), &part, surface, &part); // clips `part` to the surface
        updatedRects.push_back(part);
    }
    SDL_UpdateWindowSurfaceRects(window_, updatedRects.data(), static_cast<int>(updatedRects.size()));
}
