#include "host/window/system_window.h"

#include "core/error/exception.h"
#include "host/window/native_window.h"

#include <SDL2/SDL.h>

namespace {

SDL_Window* MakeNative(const VoRect& rectangle, bool isMenu, bool isOwned) {
    // SDL 3 would place what has the flag of menus from the corner of another window.
    SDL_SetHint(SDL_HINT_X11_FORCE_OVERRIDE_REDIRECT, isMenu ? "1" : "0");
    SDL_SetHint(SDL_HINT_X11_WINDOW_TYPE, isMenu    ? "_NET_WM_WINDOW_TYPE_POPUP_MENU"
                                          : isOwned ? "_NET_WM_WINDOW_TYPE_DIALOG"
                                                    : "");
    // The windows bring their own captions and borders.
    const std::uint32_t flags =
        SDL_WINDOW_HIDDEN | SDL_WINDOW_BORDERLESS | (isMenu ? 0U : std::uint32_t{SDL_WINDOW_RESIZABLE});
    SDL_Window* const window = SDL_CreateWindow("", rectangle.left, rectangle.top, rectangle.GetWidth(),
                                                rectangle.GetHeight(), flags);
    SDL_SetHint(SDL_HINT_X11_FORCE_OVERRIDE_REDIRECT, "0"); // the host may open windows of its own
    SDL_SetHint(SDL_HINT_X11_WINDOW_TYPE, "");
    if (!window)
        VoThrow(VoString::FromUTF8(std::string("The screen shows no window: ") + SDL_GetError()));
    return window;
}

} // namespace

VoHostSystemWindow::VoHostSystemWindow(VoHostDesktop& desktop, VoControl& control,
                                       const VoHostSystemWindow* owner)
    : desktop_(desktop), control_(&control), isMenu_(control.GetControlType() == VoControlType::kMenu) {
    asked_ = desktop.GetNormalRect(control);
    window_ = MakeNative(asked_, isMenu_, owner != nullptr);
    VoLeaveFingersToServer(*window_);
    if (owner)
        VoOwnNativeWindow(*window_, *owner->window_);
    if (!owner && !isMenu_) {
        const int step = control.ScaleHeight(30); // shows the other's caption
        const VoPoint corner = {asked_.left, asked_.top};
        const VoRect screen = desktop.GetScreenWorkArea(&corner);
        VoRect place = asked_;
        while (const auto hidden = VoFindHiddenPanel(*window_, place)) {
            const VoRect aside = VoRectAt(*hidden + VoPoint{step, step}, place.GetSize());
            const VoRect inside = VoMoveInto(aside, screen);
            if (inside.left != aside.left) // no more room
                break;
            place = inside;
        }
        if (place != asked_)
            desktop.MoveWindow(control, {place.left, place.top});
    }
    Update();
    SDL_ShowWindow(window_);
}

VoHostSystemWindow::~VoHostSystemWindow() {
    SDL_DestroyWindow(window_);
}

void VoHostSystemWindow::Update() {
    if (!control_)
        return;
    if (caption_ != control_->GetCaption()) {
        caption_ = control_->GetCaption();
        SDL_SetWindowTitle(window_, caption_.ToUTF8().c_str());
    }
    LimitSize();
    const VoRect place = desktop_.GetWindowRect(*control_);
    const bool isMaximized = desktop_.IsWindowMaximized(*control_);
    const bool hasChanged = isMaximized != isMaximized_;
    if (hasChanged)
        isMaximized ? SDL_MaximizeWindow(window_) : SDL_RestoreWindow(window_);
    // The window manager knows best what to leave free, but perhaps not where the window was when it opened maximized.
    if (place != asked_ && !(hasChanged && isMaximized))
        VoPlaceNativeWindow(*window_, place);
    isMaximized_ = isMaximized;
    asked_ = place;
    if (const VoAlphaMask* shape = desktop_.TakeShape(*control_))
        VoShapeNativeWindow(*window_, *shape);
    Draw();
}

/// The contents may have grown since. What is maximized can't be resized, and some window managers would take its size
/// for the one to go back to.
void VoHostSystemWindow::LimitSize() {
    constexpr int kUnlimited = 32'767;
    if (isMenu_ || isMaximized_)
        return;
    const VoControlOptions& options = control_->Options();
    const VoPoint minimal = VoMax(control_->GetMinimalSize(), {1, 1}), size = control_->GetShownSize();
    const VoPoint maximal = {options.isResizableX ? kUnlimited : std::max(size.x, minimal.x),
                             options.isResizableY ? kUnlimited : std::max(size.y, minimal.y)};
    if (minimal_ == minimal && maximal_ == maximal)
        return;
    minimal_ = minimal;
    maximal_ = maximal;
    VoLimitNativeWindow(*window_, minimal, maximal);
}

void VoHostSystemWindow::Follow() {
    if (!control_)
        return;
    VoPoint size;
    SDL_GetWindowSize(window_, &size.x, &size.y);
    asked_ = VoRectAt(VoGetNativePosition(*window_), size);
    isMaximized_ = VoIsNativeMaximized(*window_);
    desktop_.PlaceByHand(*control_, asked_, isMaximized_);
}

void VoHostSystemWindow::Draw() {
    const VoBitmap& picture = desktop_.GetPicture(*control_);
    std::vector<VoRect> changes = desktop_.TakeChanges(*control_);
    if (!std::exchange(isDrawn_, true))
        changes = {picture.GetBounds()};
    if (changes.empty())
        return;
    SDL_Surface* const surface = SDL_GetWindowSurface(window_);
    const std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)> source(
        SDL_CreateRGBSurfaceWithFormatFrom(const_cast<VoColor*>(picture.GetRow(0).data()), // to be read only
                                           picture.GetWidth(), picture.GetHeight(), 32,
                                           picture.GetWidth() * 4, SDL_PIXELFORMAT_RGB888),
        SDL_FreeSurface);
    if (!surface || !source)
        VoThrow("The screen has too few or too many colours to show a window.");
    std::vector<SDL_Rect> sent;
    for (const VoRect& change : changes) {
        SDL_Rect part = {change.left, change.top, change.GetWidth(), change.GetHeight()};
        SDL_BlitSurface(source.get(), &part, surface, &part); // as much of it as lies in both
        sent.push_back(part);
    }
    SDL_UpdateWindowSurfaceRects(window_, sent.data(), static_cast<int>(sent.size()));
}
