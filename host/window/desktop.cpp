#include "host/window/desktop.h"

#include "core/error/exception.h"
#include "host/window/painter.h"
#include "host/window/scrolled_column.h"

#include <algorithm>

// Settling

void VoHostDesktop::WakeUp() {
    if (std::this_thread::get_id() == thread_)
        awaited_ = windows_.CountPending();
}

void VoHostDesktop::Deliver() {
    // A handler that posts its own event again would keep this going, and so would other threads that post without a
    // pause: the rest comes next time.
    constexpr int kMostEvents = 10'000;
    awaited_ = windows_.CountPending();
    for (int i = 0; i < kMostEvents; ++i) {
        if (awaited_-- > 0 &&
            VoGuarded("VoHostDesktop::Deliver", true, [this] { return windows_.DeliverNext(); }))
            continue;
        const auto moved = std::ranges::find_if(stack_, [](const auto& window) { return window->hasMoved; });
        if (moved == stack_.end())
            break;
        (*moved)->hasMoved = false;
        (*moved)->control->SyncWithNativeWindow();
    }
}

void VoHostDesktop::Settle() {
    Deliver();
    for (const auto& window : stack_)
        Paint(*window);
}

void VoHostDesktop::Run() {
    Settle();
    while (!GetShownWindows().empty() && input_ && input_->HandleNext())
        Settle();
}

namespace {

/// Each pixel once: what touches becomes one rectangle, and many small ones become a large one.
void AddRectangle(std::vector<VoRect>& rectangles, VoRect added) {
    constexpr std::size_t kMostRectangles = 16;
    for (std::size_t i = 0; i < rectangles.size();) {
        const VoRect& other = rectangles[i];
        if (other.Intersect(added).IsEmpty() && rectangles.size() < kMostRectangles) {
            ++i;
            continue;
        }
        added = {std::min(added.left, other.left), std::min(added.top, other.top),
                 std::max(added.right, other.right), std::max(added.bottom, other.bottom)};
        rectangles.erase(rectangles.begin() + static_cast<std::ptrdiff_t>(i));
        i = 0;
    }
    rectangles.push_back(added);
}

} // namespace

void VoHostDesktop::Paint(Window& window) {
    if (!window.isVisible || window.dirty.empty())
        return;
    const VoGuiLock lock;
    const std::vector<VoRect> dirty = std::exchange(window.dirty, {});
    for (const VoRect& rectangle : dirty) {
        VoPaintWindow(*window.control, window.picture, rectangle);
        AddRectangle(window.changes, rectangle);
    }
}

void VoHostDesktop::InvalidateRect(VoControl& window, const VoRect& rectangle) {
    Window& own = Find(window);
    const VoRect added = rectangle.Intersect(own.picture.GetBounds());
    if (!added.IsEmpty())
        AddRectangle(own.dirty, added);
}

void VoHostDesktop::UpdateNow(VoControl& window) {
    Paint(Find(window));
}

// Windows

VoHostDesktop::Window& VoHostDesktop::Find(const VoControl& window) {
    const auto found = std::ranges::find_if(stack_, [&](const auto& own) { return own->control == &window; });
    if (found == stack_.end())
        VoThrowIndexOutOfRange();
    return **found;
}

VoHostDesktop::Window* VoHostDesktop::FindAt(VoPoint point) {
    for (auto own = stack_.rbegin(); own != stack_.rend(); ++own) {
        const auto& window = *own;
        const VoPoint inside = point - VoPoint{window->rectangle.left, window->rectangle.top};
        const bool isInShape =
            window->shape.GetWidth() == 0 ||
            (VoRect{0, 0, window->shape.GetWidth() - 1, window->shape.GetHeight() - 1}.Contains(inside) &&
             window->shape.GetValue(inside.x, inside.y) > 0);
        if (window->isVisible && window->rectangle.Contains(point) && isInShape)
            return window.get();
    }
    return nullptr;
}

std::vector<VoControl*> VoHostDesktop::GetShownWindows() const {
    std::vector<VoControl*> shown;
    for (const auto& window : stack_)
        if (window->isVisible)
            shown.push_back(window->control);
    return shown;
}

/// Of a point beside all screens, that of the nearest.
VoRect VoHostDesktop::GetScreenWorkArea(const VoPoint* point) {
    if (!point)
        return workAreas_.front();
    return *std::ranges::min_element(workAreas_, {}, [&](const VoRect& area) {
        const auto getWay = [](VoRange range, std::int64_t place) {
            return std::max({range.first - place, place - range.last, std::int64_t{0}});
        };
        return getWay(area.GetColumns(), point->x) + getWay(area.GetRows(), point->y);
    });
}

namespace {

/// So much of a window stays on a screen that a hand can fetch the rest.
VoPoint KeepInReach(VoPoint place, VoPoint size, const VoRect& area) {
    constexpr VoPoint kHandle = {80, 24};
    const VoPoint handle = {std::min(kHandle.x, size.x), std::min(kHandle.y, size.y)};
    return {
        std::clamp(place.x, area.left - size.x + handle.x, std::max(area.right + 1 - handle.x, area.left)),
        std::clamp(place.y, area.top, std::max(area.bottom + 1 - handle.y, area.top))};
}

/// No screen shows more, whatever a description asks for.
VoPoint LimitToPicture(VoPoint size) {
    constexpr int kMostPixels = 1 << 26, kLargest = 16'384;
    const int width = std::clamp(size.x, 1, kLargest);
    return {width, std::clamp(size.y, 1, std::min(kLargest, kMostPixels / width))};
}

} // namespace

void VoHostDesktop::CreateNativeWindow(VoControl& window, VoPoint position, VoPoint size) {
    size = LimitToPicture(size);
    const VoRect rectangle = VoRectAt(position, size);
    stack_.push_back(
        std::make_unique<Window>(Window{.control = &window, .rectangle = rectangle, .normal = rectangle}));
    stack_.back()->picture.Resize(size.x, size.y);
}

void VoHostDesktop::DestroyNativeWindow(VoControl& window) {
    std::erase_if(stack_, [&](const auto& own) { return own->control == &window; });
    std::erase(loops_, &window);
    std::erase(endedLoops_, &window);
}

void VoHostDesktop::SetWindowOwner(VoControl& window, VoControl* owner) {
    // It floats above its owner.
    if (owner && IsWindowVisible(window))
        ShowWindow(window);
}

void VoHostDesktop::SetWindowShape(VoControl& window, VoAlphaMask&& shape) {
    Window& own = Find(window);
    own.shape = std::move(shape);
    own.hasNewShape = true;
}

const VoAlphaMask* VoHostDesktop::TakeShape(const VoControl& window) {
    Window& own = Find(window);
    return std::exchange(own.hasNewShape, false) ? &own.shape : nullptr;
}

void VoHostDesktop::Place(Window& window, const VoRect& rectangle) {
    const VoPoint size = LimitToPicture(rectangle.GetSize());
    const VoRect limited = VoRectAt({rectangle.left, rectangle.top}, size);
    if (!window.isMaximized)
        window.normal = limited;
    if (window.rectangle == limited)
        return;
    window.rectangle = limited;
    window.hasMoved = true;
    if (size.x != window.picture.GetWidth() || size.y != window.picture.GetHeight()) {
        window.picture.Resize(size.x, size.y);
        window.dirty = {window.picture.GetBounds()};
    }
}

void VoHostDesktop::MoveWindow(VoControl& window, VoPoint position) {
    const Window& own = Find(window);
    const VoPoint size = (own.isMaximized ? own.normal : own.rectangle).GetSize();
    const VoPoint top = {position.x + size.x / 2, position.y};
    SetWindowRect(window, VoRectAt(KeepInReach(position, size, GetScreenWorkArea(&top)), size));
}

void VoHostDesktop::ResizeWindow(VoControl& window, VoPoint size) {
    const Window& own = Find(window);
    const VoRect& old = own.isMaximized ? own.normal : own.rectangle;
    const VoPoint shown = own.rectangle.GetSize();
    if (shown == size)
        return;
    // A maximized window keeps the screen's size where nobody asked for another: that isn't what it goes back to.
    if (size.x == shown.x)
        size.x = old.GetWidth();
    if (size.y == shown.y)
        size.y = old.GetHeight();
    SetWindowRect(window, VoRectAt({old.left, old.top}, size));
}

/// What is maximized stays so: it changes where it goes back to, and hears that nothing else came of it.
void VoHostDesktop::SetWindowRect(VoControl& window, const VoRect& rectangle) {
    Window& own = Find(window);
    if (!own.isMaximized)
        return Place(own, rectangle);
    own.normal = rectangle;
    own.hasMoved = true;
}

void VoHostDesktop::MaximizeWindow(VoControl& window) {
    Window& own = Find(window);
    const VoPoint middle = {own.rectangle.left + own.rectangle.GetWidth() / 2,
                            own.rectangle.top + own.rectangle.GetHeight() / 2};
    if (own.isMaximized)
        return;
    own.isMaximized = true;
    pressed_ = nullptr; // a double click on the caption's button isn't one on the caption that now lies there
    Place(own, GetScreenWorkArea(&middle));
}

void VoHostDesktop::UnmaximizeWindow(VoControl& window) {
    Window& own = Find(window);
    if (!own.isMaximized)
        return;
    own.isMaximized = false;
    pressed_ = nullptr; // nor one on the × that does
    Place(own, own.normal);
}

void VoHostDesktop::Embed(VoControl& window, const VoRect& place) {
    VoControlOptions& options = window.Options();
    options.isFixed = true;
    options.closeOnEscape = options.moveToScreenCenter = options.saveWindowPosSize = false;
    window.SetCaptionType(VoCaptionType::kNone);
    UnmaximizeWindow(window); // as its state may have left it
    workAreas_ = {place};     // what its content needs follows from the room that it gets
    window.ResetStyleSizes();
    SetWindowRect(window, place);
    Window& embedded = Find(window);
    embedded.place = embedded.rectangle;
    window.SyncWithNativeWindow();
    ResizeWindow(window, window.GetShownSize()); // what its panel needs may be more
    workAreas_.clear();
    for (const auto& own : stack_)
        if (!own->place.IsEmpty())
            workAreas_.push_back(own->place);
}

void VoHostDesktop::PlaceByHand(VoControl& window, const VoRect& rectangle, bool isMaximized) {
    Window& own = Find(window);
    const VoPoint corner = {rectangle.left, rectangle.top};
    const VoRect normal = own.normal;
    own.isMaximized = isMaximized;
    Place(own, rectangle);
    // The system may tell of the size just before it says what that means.
    if (rectangle == GetScreenWorkArea(&corner))
        own.normal = normal;
}

VoRect VoHostDesktop::GetNormalRect(const VoControl& window) {
    const Window& own = Find(window);
    return own.isMaximized ? own.normal : own.rectangle;
}

VoRect VoHostDesktop::GetWindowRect(const VoControl& window) {
    return Find(window).rectangle;
}

bool VoHostDesktop::IsWindowVisible(const VoControl& window) {
    return Find(window).isVisible;
}

bool VoHostDesktop::IsWindowMaximized(const VoControl& window) {
    return Find(window).isMaximized;
}

void VoHostDesktop::ShowWindow(VoControl& window) {
    const auto place = std::ranges::find_if(stack_, [&](const auto& own) { return own->control == &window; });
    std::rotate(place, place + 1, stack_.end());
    Window& own = *stack_.back();
    if (!own.isVisible) {
        own.isVisible = true;
        own.dirty = {own.picture.GetBounds()};
    }
    SetActive(&window);
}

void VoHostDesktop::HideWindow(VoControl& window) {
    Window& own = Find(window);
    if (!std::exchange(own.isVisible, false))
        return;
    if (captured_ == &window)
        captured_ = nullptr;
    if (active_ == &window) {
        const std::vector<VoControl*> shown = GetShownWindows();
        SetActive(shown.empty() ? nullptr : shown.back());
    }
}

void VoHostDesktop::ActivateWindow(VoControl& window) {
    VoControl* const keeper = GetKeeper(window);
    VoControl& activated = keeper ? *keeper : window;
    if (IsWindowVisible(activated))
        SetActive(&activated);
}

void VoHostDesktop::SetActive(VoControl* window) {
    if (active_ == window)
        return;
    const VoLink<VoControl> old = active_, next = window;
    active_ = window;
    if (!isInFront_) { // until the person comes back
        if (next)
            next->Repaint(); // its caption was that of the active window as long as its menu was open
        return;
    }
    if (old)
        old->DispatchEvent({.kind = VoInputKind::kActivation, .isActive = false, .other = window});
    if (next)
        next->DispatchEvent({.kind = VoInputKind::kActivation, .isActive = true, .other = old});
}

void VoHostDesktop::SetInFront(bool isInFront) {
    if (std::exchange(isInFront_, isInFront) == isInFront || !active_)
        return;
    const VoGuiLock lock;
    active_->DispatchEvent({.kind = VoInputKind::kActivation, .isActive = isInFront});
}

// Modal loops

void VoHostDesktop::RunModalLoop(VoControl& window) {
    // A press may have opened the window, which now gets the release.
    if (captured_)
        captured_->LetGoOfMouse();
    const VoHostGuiLock::Pause pause(lock_);
    loops_.push_back(&window);
    const VoLink<VoControl> self(&window); // which may end in its own loop
    const auto forget = [this](VoControl* own) {
        std::erase(loops_, own);
        std::erase(endedLoops_, own);
    };
    const std::unique_ptr<VoControl, decltype(forget)> loop(&window, forget);
    const auto hasEnded = [&] {
        return !self || std::ranges::find(endedLoops_, &window) != endedLoops_.end();
    };
    Settle();
    while (!hasEnded()) {
        if ((!input_ || !input_->HandleNext()) && self)
            self->Close(); // nobody is there any more
        Settle();
    }
}

void VoHostDesktop::EndModalLoop(VoControl& window, int result) {
    // The first answer counts: a window that was answered may still lose its place to another one.
    if (std::ranges::find(endedLoops_, &window) != endedLoops_.end())
        return;
    window.SetModalResult(result);
    endedLoops_.push_back(&window);
}

/// Of several modal windows only the uppermost can end: it keeps input from the others as well.
VoControl* VoHostDesktop::GetKeeper(VoControl& window) const {
    if (!loops_.empty() && loops_.back() == &window)
        return nullptr;
    VoControl* const keeper = window.GetActiveModalWindow();
    VoControl* modal = keeper ? keeper : &window;
    while (!modal->IsModal() && modal->GetOwner())
        modal = modal->GetOwner();
    const bool waits = std::ranges::find(loops_, modal) != loops_.end() && loops_.back() != modal;
    return waits ? loops_.back() : keeper;
}

// Input

void VoHostDesktop::Send(VoControl& window, VoInputEvent event) {
    const VoGuiLock lock;
    event.modifiers = modifiers_;
    if (!GetKeeper(window))
        window.DispatchEvent(event);
}

/// Menus end when another window takes the activation, even one that they keep input from. What stays open and
/// keeps input from it takes the activation back, and so does the old window from a press beside all windows.
void VoHostDesktop::ActivateByHand(VoControl* window) {
    const VoLink<VoControl> old = active_;
    SetActive(window);
    if (VoControl* keeper = window ? GetKeeper(*window) : old.Get())
        ActivateWindow(*keeper);
}

/// The window that gets what the mouse does.
VoControl* VoHostDesktop::GetMouseTarget() {
    if (captured_)
        return captured_;
    const Window* const under = FindAt(mouse_);
    return under ? under->control : nullptr;
}

void VoHostDesktop::SendMouse(VoInputKind kind, int wheel) {
    VoControl* const target = GetMouseTarget();
    // Pointers leave a window before they enter the next.
    if (hovered_ && hovered_ != target)
        std::exchange(hovered_, nullptr)->OnMouseLeave();
    if (kind <= VoInputKind::kMiddlePress && target != active_)
        ActivateByHand(target);
    if (!target)
        return;
    const VoRect rectangle = GetWindowRect(*target);
    Send(*target, {.kind = kind, .point = mouse_ - VoPoint{rectangle.left, rectangle.top}, .wheel = wheel});
}

void VoHostDesktop::MoveMouse(VoPoint point) {
    mouse_ = point;
    SendMouse(VoInputKind::kMove);
}

void VoHostDesktop::LeaveMouse() {
    constexpr VoPoint kNowhere = {-1'000'000, -1'000'000};
    if (captured_)
        return;
    const VoPoint place = std::exchange(mouse_, kNowhere);
    SendMouse(VoInputKind::kMove);
    mouse_ = place;
}

namespace {

std::uint8_t GetHeldBit(VoClick button) {
    return button == VoClick::kLeft ? kVoLeftButtonHeld : button == VoClick::kRight ? kVoRightButtonHeld : 0;
}

VoInputKind GetKind(VoInputKind ofLeft, VoClick button) {
    return static_cast<VoInputKind>(static_cast<int>(ofLeft) + static_cast<int>(button));
}

} // namespace

void VoHostDesktop::PressButton(VoClick button, int count) {
    VoControl* const window = GetMouseTarget();
    VoControl* const control = window ? &window->DescendantAt(GetCursorWindowPosition(*window)) : nullptr;
    if (count == 1)
        pressed_ = control;
    else if (pressed_ != control)
        return;
    modifiers_ |= GetHeldBit(button);
    SendMouse(GetKind(count % 2 == 0 ? VoInputKind::kDoubleClick : VoInputKind::kPress, button));
}

void VoHostDesktop::ReleaseButton(VoClick button) {
    const std::uint8_t held = GetHeldBit(button);
    if ((modifiers_ & held) != held)
        return; // nobody got the press
    modifiers_ &= static_cast<std::uint8_t>(~held);
    SendMouse(GetKind(VoInputKind::kRelease, button));
    SendMouse(VoInputKind::kMove); // the capture is over
}

void VoHostDesktop::TurnWheel(int delta) {
    SendMouse(VoInputKind::kWheel, delta);
}

void VoHostDesktop::SendKey(VoInputKind kind, std::uint32_t key, bool isRepeat) {
    if (!active_)
        return;
    const VoRect rectangle = GetWindowRect(*active_);
    const VoLink<VoControl> window = active_, old = window->GetFocusedControl();
    Send(*window, {.kind = kind,
                   .point = mouse_ - VoPoint{rectangle.left, rectangle.top},
                   .key = key,
                   .isRepeat = isRepeat});
    const VoControl* const focused = window ? window->GetFocusedControl() : nullptr;
    if (focused && old != focused)
        VoScrollIntoView(*focused, (focused->GetOwnRect() + focused->GetPositionInWindow()).GetRows());
}

void VoHostDesktop::PressKey(std::uint32_t key, bool isRepeat) {
    SendKey(VoInputKind::kKeyDown, key, isRepeat);
}

void VoHostDesktop::ReleaseKey(std::uint32_t key) {
    SendKey(VoInputKind::kKeyUp, key);
}

void VoHostDesktop::TypeCharacter(char16_t character) {
    SendKey(VoInputKind::kCharacter, character);
}

void VoHostDesktop::HoldKeys(std::uint8_t modifiers) {
    constexpr std::uint8_t kKeys = kVoControlHeld | kVoAltHeld | kVoShiftHeld;
    modifiers_ = static_cast<std::uint8_t>((modifiers_ & ~kKeys) | (modifiers & kKeys));
}

void VoHostDesktop::SetMouseCapture(VoControl& window, bool isCaptured) {
    captured_ = isCaptured ? &window : nullptr;
}

VoPoint VoHostDesktop::GetCursorWindowPosition(const VoControl& window) {
    const VoRect rectangle = GetWindowRect(window);
    return mouse_ - VoPoint{rectangle.left, rectangle.top};
}

void VoHostDesktop::SetHoverTracking(VoControl& window, bool isOn) {
    if (isOn)
        hovered_ = &window;
    else if (hovered_ == &window)
        hovered_ = nullptr;
}

// Time

void VoHostDesktop::SetTimer(VoControl& control, std::optional<int> milliseconds) {
    std::erase_if(timers_, [&](const Timer& timer) { return !timer.control || timer.control == &control; });
    if (milliseconds)
        timers_.push_back({&control, std::max(*milliseconds, 1), now_ + std::max(*milliseconds, 1)});
}

void VoHostDesktop::PassTime(int milliseconds) {
    // What a timer opens has a clock of its own to run, which may be further by now.
    const std::int64_t end = now_ + milliseconds;
    for (;;) {
        std::erase_if(timers_, [](const Timer& timer) { return !timer.control; });
        const auto first = std::ranges::min_element(timers_, {}, &Timer::next);
        if (first == timers_.end() || first->next > end)
            break;
        now_ = std::max(now_, first->next);
        first->next += first->interval;
        const VoGuiLock lock;
        VoControl& control = *first->control;
        control.OnTimer();
        Settle();
    }
    now_ = std::max(now_, end);
}

// Pictures

VoRect VoHostDesktop::GetShownRect() const {
    VoRect all;
    for (const auto& window : stack_)
        if (window->isVisible) {
            const VoRect& own = window->rectangle;
            all = all.IsEmpty() ? own
                                : VoRect{std::min(all.left, own.left), std::min(all.top, own.top),
                                         std::max(all.right, own.right), std::max(all.bottom, own.bottom)};
        }
    return all;
}

void VoHostDesktop::Compose(const Window& window, VoBitmap& picture, VoPoint place) {
    const VoRect part = VoRectAt(place, {window.picture.GetWidth(), window.picture.GetHeight()})
                            .Intersect(picture.GetBounds());
    for (int y = part.top; y <= part.bottom; ++y) {
        const auto source =
            window.picture.GetRow(y - place.y).subspan(static_cast<std::size_t>(part.left - place.x));
        const auto target = picture.GetRow(y).subspan(static_cast<std::size_t>(part.left));
        for (int x = 0; x < part.GetWidth(); ++x) {
            const VoPoint inside = {part.left + x - place.x, y - place.y};
            std::uint8_t coverage = 255;
            if (window.shape.GetWidth() > 0)
                coverage = inside.x < window.shape.GetWidth() && inside.y < window.shape.GetHeight()
                               ? window.shape.GetValue(inside.x, inside.y)
                               : 0;
            VoColor& pixel = target[x];
            const VoColor over = source[x];
            if (coverage == 255)
                pixel = over.WithAlpha(255);
            else if (pixel.alpha == 0)
                pixel = over.WithAlpha(coverage);
            else if (coverage > 0)
                pixel = VoMix(pixel, over, coverage).WithAlpha(255);
        }
    }
}

VoBitmap VoHostDesktop::TakePicture(const VoRect& part) {
    Settle();
    VoBitmap picture(part.GetWidth(), part.GetHeight());
    for (const auto& window : stack_)
        if (window->isVisible)
            Compose(*window, picture,
                    VoPoint{window->rectangle.left, window->rectangle.top} - VoPoint{part.left, part.top});
    return picture;
}
