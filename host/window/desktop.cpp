#include "host/window/desktop.h"

#include "core/error/exception.h"
#include "host/window/painter.h"
#include "host/window/scrolling_column_layout.h"

#include <algorithm>

// Events and painting

void VoHostDesktop::WakeUp() {
    if (std::this_thread::get_id() == uiThread_)
        pendingEvents_ = configuration_.CountPendingEvents();
}

void VoHostDesktop::DeliverEvents() {
    // Two limits make sure that this loop ends. `kMaxEvents` stops handlers that post their own event again
    // and again. `pendingEvents_` leaves out events that other threads post in the meantime. The remaining
    // events are delivered by the next call.
    constexpr int kMaxEvents = 10'000;
    pendingEvents_ = configuration_.CountPendingEvents();
    for (int i = 0; i < kMaxEvents; ++i) {
        if (pendingEvents_-- > 0 && VoCatchAll("VoHostDesktop::DeliverEvents", true,
                                               [this] { return configuration_.DeliverNextEvent(); }))
            continue;
        const auto moved =
            std::ranges::find_if(windowStack_, [](const auto& window) { return window->needsSync; });
        if (moved == windowStack_.end())
            break;
        (*moved)->needsSync = false;
        (*moved)->control->SyncWithNativeWindow();
    }
}

void VoHostDesktop::ProcessEvents() {
    DeliverEvents();
    for (const auto& window : windowStack_)
        PaintWindow(*window);
}

void VoHostDesktop::Run() {
    ProcessEvents();
    while (!GetVisibleWindows().empty() && inputSource_ && inputSource_->HandleNextInput())
        ProcessEvents();
}

namespace {

/// Adds a rectangle to a list, and merges it with rectangles that it overlaps, so that no pixel is painted
/// twice. If the list is full, also merges it with a rectangle that it doesn't overlap.
void AddRectangle(std::vector<VoRect>& rectangles, VoRect added) {
    constexpr std::size_t kMaxRectangles = 16;
    for (std::size_t i = 0; i < rectangles.size();) {
        const VoRect& other = rectangles[i];
        if (other.Intersect(added).IsEmpty() && rectangles.size() < kMaxRectangles) {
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

void VoHostDesktop::PaintWindow(Window& window) {
    if (!window.isVisible || window.dirtyRects.empty())
        return;
    const VoGuiLock lock;
    const std::vector<VoRect> dirtyRects = std::exchange(window.dirtyRects, {});
    for (const VoRect& rectangle : dirtyRects) {
        VoPaintWindow(*window.control, window.bitmap, rectangle);
        AddRectangle(window.paintedRects, rectangle);
    }
}

void VoHostDesktop::InvalidateRect(VoControl& window, const VoRect& rectangle) {
    Window& entry = FindDesktopWindow(window);
    const VoRect added = rectangle.Intersect(entry.bitmap.GetBounds());
    if (!added.IsEmpty())
        AddRectangle(entry.dirtyRects, added);
}

void VoHostDesktop::UpdateNow(VoControl& window) {
    PaintWindow(FindDesktopWindow(window));
}

// Windows

VoHostDesktop::Window& VoHostDesktop::FindDesktopWindow(const VoControl& window) {
    const auto found =
        std::ranges::find_if(windowStack_, [&](const auto& entry) { return entry->control == &window; });
    if (found == windowStack_.end())
        VoThrowIndexOutOfRange();
    return **found;
}

VoHostDesktop::Window* VoHostDesktop::FindWindowAt(VoPoint point) {
    for (auto entry = windowStack_.rbegin(); entry != windowStack_.rend(); ++entry) {
        const auto& window = *entry;
        const VoPoint pointInWindow = point - VoPoint{window->rectangle.left, window->rectangle.top};
        const bool isInShape =
            window->shape.GetWidth() == 0 ||
            (VoRect{0, 0, window->shape.GetWidth() - 1, window->shape.GetHeight() - 1}.Contains(
                 pointInWindow) &&
             window->shape.GetCoverage(pointInWindow.x, pointInWindow.y) > 0);
        if (window->isVisible && window->rectangle.Contains(point) && isInShape)
            return window.get();
    }
    return nullptr;
}

std::vector<VoControl*> VoHostDesktop::GetVisibleWindows() const {
    std::vector<VoControl*> visibleWindows;
    for (const auto& window : windowStack_)
        if (window->isVisible)
            visibleWindows.push_back(window->control);
    return visibleWindows;
}

/// Returns the work area of the screen nearest to `point`, or of the main screen if `point` is null.
VoRect VoHostDesktop::GetScreenWorkArea(const VoPoint* point) {
    if (!point)
        return workAreas_.front();
    return *std::ranges::min_element(workAreas_, {}, [&](const VoRect& area) {
        const auto getDistance = [](VoRange range, std::int64_t coordinate) {
            return std::max({range.first - coordinate, coordinate - range.last, std::int64_t{0}});
        };
        return getDistance(area.GetColumns(), point->x) + getDistance(area.GetRows(), point->y);
    });
}

namespace {

/// Adjusts a window's position so that a part of its caption stays on the screen. Otherwise the user couldn't
/// drag the window back.
VoPoint KeepCaptionReachable(VoPoint position, VoPoint size, const VoRect& workArea) {
    constexpr VoPoint kMinReachableSize = {80, 24};
    const VoPoint reachableSize = {std::min(kMinReachableSize.x, size.x),
                                   std::min(kMinReachableSize.y, size.y)};
    return {
        std::clamp(position.x, workArea.left - size.x + reachableSize.x,
                   std::max(workArea.right + 1 - reachableSize.x, workArea.left)),
        std::clamp(position.y, workArea.top, std::max(workArea.bottom + 1 - reachableSize.y, workArea.top))};
}

/// Clamps a window's size to limits that no screen exceeds, because the description of a window may contain
/// any size.
VoPoint ClampWindowSize(VoPoint size) {
    constexpr int kMaxPixels = 1 << 26, kMaxExtent = 16'384;
    const int width = std::clamp(size.x, 1, kMaxExtent);
    return {width, std::clamp(size.y, 1, std::min(kMaxExtent, kMaxPixels / width))};
}

} // namespace

void VoHostDesktop::CreateNativeWindow(VoControl& window, VoPoint position, VoPoint size) {
    size = ClampWindowSize(size);
    const VoRect rectangle = VoMakeRectAt(position, size);
    windowStack_.push_back(std::make_unique<Window>(
        Window{.control = &window, .rectangle = rectangle, .normalRect = rectangle}));
    windowStack_.back()->bitmap.Resize(size.x, size.y);
}

void VoHostDesktop::DestroyNativeWindow(VoControl& window) {
    std::erase_if(windowStack_, [&](const auto& entry) { return entry->control == &window; });
    std::erase(modalWindows_, &window);
    std::erase(endedModalWindows_, &window);
}

void VoHostDesktop::SetWindowOwner(VoControl& window, VoControl* owner) {
    // Raises the window above its new owner.
    if (owner && IsWindowVisible(window))
        ShowWindow(window);
}

void VoHostDesktop::SetWindowShape(VoControl& window, VoAlphaMask&& shape) {
    Window& entry = FindDesktopWindow(window);
    entry.shape = std::move(shape);
    entry.hasNewShape = true;
}

const VoAlphaMask* VoHostDesktop::TakeNewShape(const VoControl& window) {
    Window& entry = FindDesktopWindow(window);
    return std::exchange(entry.hasNewShape, false) ? &entry.shape : nullptr;
}

void VoHostDesktop::ApplyWindowRect(Window& window, const VoRect& rectangle) {
    const VoPoint size = ClampWindowSize(rectangle.GetSize());
    const VoRect clampedRect = VoMakeRectAt({rectangle.left, rectangle.top}, size);
    if (!window.isMaximized)
        window.normalRect = clampedRect;
    if (window.rectangle == clampedRect)
        return;
    window.rectangle = clampedRect;
    window.needsSync = true;
    if (size.x != window.bitmap.GetWidth() || size.y != window.bitmap.GetHeight()) {
        window.bitmap.Resize(size.x, size.y);
        window.dirtyRects = {window.bitmap.GetBounds()};
    }
}

void VoHostDesktop::MoveWindow(VoControl& window, VoPoint position) {
    const Window& entry = FindDesktopWindow(window);
    const VoPoint size = (entry.isMaximized ? entry.normalRect : entry.rectangle).GetSize();
    const VoPoint topCenter = {position.x + size.x / 2, position.y};
    SetWindowRect(window,
                  VoMakeRectAt(KeepCaptionReachable(position, size, GetScreenWorkArea(&topCenter)), size));
}

void VoHostDesktop::ResizeWindow(VoControl& window, VoPoint size) {
    const Window& entry = FindDesktopWindow(window);
    const VoRect& restoredRect = entry.isMaximized ? entry.normalRect : entry.rectangle;
    const VoPoint currentSize = entry.rectangle.GetSize();
    if (currentSize == size)
        return;
    // A caller that changes only the width passes the current height, and vice versa. If the window is
    // maximized, its current size is that of the screen. So replace the unchanged width or height by that of
    // the restored window.
    if (size.x == currentSize.x)
        size.x = restoredRect.GetWidth();
    if (size.y == currentSize.y)
        size.y = restoredRect.GetHeight();
    SetWindowRect(window, VoMakeRectAt({restoredRect.left, restoredRect.top}, size));
}

/// Moves and resizes a window. A maximized window stays maximized, and gets this rectangle when it is
/// restored.
///
/// The control of a maximized window is notified although nothing has moved. It may have changed its own size
/// before this call, and must return to the size of the screen.
void VoHostDesktop::SetWindowRect(VoControl& window, const VoRect& rectangle) {
    Window& entry = FindDesktopWindow(window);
    if (!entry.isMaximized)
        return ApplyWindowRect(entry, rectangle);
    entry.normalRect = rectangle;
    entry.needsSync = true;
}

void VoHostDesktop::MaximizeWindow(VoControl& window) {
    Window& entry = FindDesktopWindow(window);
    const VoPoint center = {entry.rectangle.left + entry.rectangle.GetWidth() / 2,
                            entry.rectangle.top + entry.rectangle.GetHeight() / 2};
    if (entry.isMaximized)
        return;
    entry.isMaximized = true;
    // Ignores the second click if the user has double-clicked the maximize button. The caption may be under
    // the mouse now, and a double click on the caption would restore the window.
    firstClickedControl_ = nullptr;
    ApplyWindowRect(entry, GetScreenWorkArea(&center));
}

void VoHostDesktop::UnmaximizeWindow(VoControl& window) {
    Window& entry = FindDesktopWindow(window);
    if (!entry.isMaximized)
        return;
    entry.isMaximized = false;
    firstClickedControl_ = nullptr; // the second click of a double click must not reach the close button
    ApplyWindowRect(entry, entry.normalRect);
}

void VoHostDesktop::EmbedWindow(VoControl& window, const VoRect& area) {
    VoControlOptions& options = window.GetOptions();
    options.hasFixedBounds = true;
    options.closesOnEscape = options.startsCentered = options.savesWindowBounds = false;
    window.SetCaptionType(VoCaptionType::kNone);
    UnmaximizeWindow(window); // the window's saved state may be maximized
    // Sets the work area before the size of the contents is computed, because contents that are taller than
    // the work area get a scroll bar.
    workAreas_ = {area};
    window.ResetStyleSizes();
    SetWindowRect(window, area);
    Window& embedded = FindDesktopWindow(window);
    embedded.embeddedRect = embedded.rectangle;
    window.SyncWithNativeWindow();
    ResizeWindow(window, window.GetCurrentSize()); // the contents may need more space than `embeddedRect` has
    workAreas_.clear();
    for (const auto& entry : windowStack_)
        if (!entry->embeddedRect.IsEmpty())
            workAreas_.push_back(entry->embeddedRect);
}

void VoHostDesktop::OnWindowPlacedByUser(VoControl& window, const VoRect& rectangle, bool isMaximized) {
    Window& entry = FindDesktopWindow(window);
    const VoPoint topLeft = {rectangle.left, rectangle.top};
    const VoRect oldNormalRect = entry.normalRect;
    entry.isMaximized = isMaximized;
    ApplyWindowRect(entry, rectangle);
    // Keeps the old `normalRect` if the window fills the screen. The system may report the new size of a
    // maximized window before it reports that the window is maximized.
    if (rectangle == GetScreenWorkArea(&topLeft))
        entry.normalRect = oldNormalRect;
}

VoRect VoHostDesktop::GetRestoredRect(const VoControl& window) {
    const Window& entry = FindDesktopWindow(window);
    return entry.isMaximized ? entry.normalRect : entry.rectangle;
}

VoRect VoHostDesktop::GetWindowRect(const VoControl& window) {
    return FindDesktopWindow(window).rectangle;
}

bool VoHostDesktop::IsWindowVisible(const VoControl& window) {
    return FindDesktopWindow(window).isVisible;
}

bool VoHostDesktop::IsWindowMaximized(const VoControl& window) {
    return FindDesktopWindow(window).isMaximized;
}

void VoHostDesktop::ShowWindow(VoControl& window) {
    const auto found =
        std::ranges::find_if(windowStack_, [&](const auto& entry) { return entry->control == &window; });
    std::rotate(found, found + 1, windowStack_.end());
    Window& entry = *windowStack_.back();
    if (!entry.isVisible) {
        entry.isVisible = true;
        entry.dirtyRects = {entry.bitmap.GetBounds()};
    }
    SetActiveWindow(&window);
}

void VoHostDesktop::HideWindow(VoControl& window) {
    Window& entry = FindDesktopWindow(window);
    if (!std::exchange(entry.isVisible, false))
        return;
    if (captureWindow_ == &window)
        captureWindow_ = nullptr;
    if (activeWindow_ == &window) {
        const std::vector<VoControl*> visibleWindows = GetVisibleWindows();
        SetActiveWindow(visibleWindows.empty() ? nullptr : visibleWindows.back());
    }
}

void VoHostDesktop::ActivateWindow(VoControl& window) {
    VoControl* const blocker = GetBlockingWindow(window);
    VoControl& activated = blocker ? *blocker : window;
    if (IsWindowVisible(activated))
        SetActiveWindow(&activated);
}

void VoHostDesktop::SetActiveWindow(VoControl* window) {
    if (activeWindow_ == window)
        return;
    const VoLink<VoControl> oldWindow = activeWindow_, newWindow = window;
    activeWindow_ = window;
    // While the user works in another program, windows aren't notified that they become active. When the user
    // comes back, `SetApplicationActive` notifies the active window.
    if (!isApplicationActive_) {
        // Repaints the caption. It looks active while a menu of the window is open, and this menu may have
        // just closed.
        if (newWindow)
            newWindow->Repaint();
        return;
    }
    if (oldWindow)
        oldWindow->DispatchEvent(
            {.kind = VoInputKind::kActivation, .isActive = false, .relatedWindow = window});
    if (newWindow)
        newWindow->DispatchEvent(
            {.kind = VoInputKind::kActivation, .isActive = true, .relatedWindow = oldWindow});
}

void VoHostDesktop::SetApplicationActive(bool isActive) {
    if (std::exchange(isApplicationActive_, isActive) == isActive || !activeWindow_)
        return;
    const VoGuiLock lock;
    activeWindow_->DispatchEvent({.kind = VoInputKind::kActivation, .isActive = isActive});
}

// Modal loops

void VoHostDesktop::RunModalLoop(VoControl& window) {
    // Ends the current mouse press. The window that got the press wouldn't get the release, because the modal
    // window blocks it.
    if (captureWindow_)
        captureWindow_->CancelMouseCapture();
    const VoHostGuiLock::ScopedUnlock unlock(guiLock_);
    modalWindows_.push_back(&window);
    const VoLink<VoControl> windowLink(&window); // the window may be destroyed in its own loop
    const auto unregister = [this](VoControl* modal) {
        std::erase(modalWindows_, modal);
        std::erase(endedModalWindows_, modal);
    };
    const std::unique_ptr<VoControl, decltype(unregister)> registration(&window, unregister);
    const auto hasEnded = [&] {
        return !windowLink || std::ranges::find(endedModalWindows_, &window) != endedModalWindows_.end();
    };
    ProcessEvents();
    while (!hasEnded()) {
        if ((!inputSource_ || !inputSource_->HandleNextInput()) && windowLink)
            windowLink->Close(); // without input, nothing else would end the loop
        ProcessEvents();
    }
}

void VoHostDesktop::EndModalLoop(VoControl& window, int result) {
    // Keeps only the first result. The window may be closed again before its loop returns, for example
    // because another window becomes active.
    if (std::ranges::find(endedModalWindows_, &window) != endedModalWindows_.end())
        return;
    window.SetModalResult(result);
    endedModalWindows_.push_back(&window);
}

VoControl* VoHostDesktop::GetBlockingWindow(VoControl& window) const {
    if (!modalWindows_.empty() && modalWindows_.back() == &window)
        return nullptr;
    VoControl* const blocker = window.GetActiveModalWindow();
    VoControl* modal = blocker ? blocker : &window;
    while (!modal->IsModal() && modal->GetOwner())
        modal = modal->GetOwner();
    // Modal loops are nested, so only the innermost loop can return. Its window therefore blocks all other
    // modal windows, even if it doesn't belong to them.
    const bool isWaiting =
        std::ranges::find(modalWindows_, modal) != modalWindows_.end() && modalWindows_.back() != modal;
    return isWaiting ? modalWindows_.back() : blocker;
}

// Input

void VoHostDesktop::SendInputEvent(VoControl& window, VoInputEvent event) {
    const VoGuiLock lock;
    event.modifiers = modifiers_;
    if (!GetBlockingWindow(window))
        window.DispatchEvent(event);
}

/// Activates `window` even if a modal window blocks it, because this closes open menus. If `window` is still
/// blocked afterwards, activates the modal window. If `window` is null, activates the old window again.
void VoHostDesktop::ActivateWindowByUser(VoControl* window) {
    const VoLink<VoControl> oldWindow = activeWindow_;
    SetActiveWindow(window);
    if (VoControl* blocker = window ? GetBlockingWindow(*window) : oldWindow.Get())
        ActivateWindow(*blocker);
}

VoControl* VoHostDesktop::GetMouseTargetWindow() {
    if (captureWindow_)
        return captureWindow_;
    const Window* const windowUnderMouse = FindWindowAt(mousePosition_);
    return windowUnderMouse ? windowUnderMouse->control : nullptr;
}

void VoHostDesktop::SendMouseEvent(VoInputKind kind, int wheel) {
    VoControl* const target = GetMouseTargetWindow();
    // Notifies the old window that the mouse has left it, before the new window gets the event.
    if (hoveredWindow_ && hoveredWindow_ != target)
        std::exchange(hoveredWindow_, nullptr)->OnMouseLeave();
    if (kind <= VoInputKind::kMiddlePress && target != activeWindow_)
        ActivateWindowByUser(target);
    if (!target)
        return;
    const VoRect rectangle = GetWindowRect(*target);
    SendInputEvent(*target, {.kind = kind,
                             .point = mousePosition_ - VoPoint{rectangle.left, rectangle.top},
                             .wheelDelta = wheel});
}

void VoHostDesktop::MoveMouse(VoPoint point) {
    mousePosition_ = point;
    SendMouseEvent(VoInputKind::kMouseMove);
}

void VoHostDesktop::MoveMouseOutsideWindows() {
    constexpr VoPoint kOutsidePosition = {-1'000'000, -1'000'000};
    if (captureWindow_)
        return;
    const VoPoint oldPosition = std::exchange(mousePosition_, kOutsidePosition);
    SendMouseEvent(VoInputKind::kMouseMove);
    mousePosition_ = oldPosition;
}

namespace {

std::uint8_t GetHeldButtonBit(VoClick button) {
    return button == VoClick::kLeft ? kVoLeftButtonHeld : button == VoClick::kRight ? kVoRightButtonHeld : 0;
}

VoInputKind GetButtonEventKind(VoInputKind leftButtonKind, VoClick button) {
    return static_cast<VoInputKind>(static_cast<int>(leftButtonKind) + static_cast<int>(button));
}

} // namespace

void VoHostDesktop::PressButton(VoClick button, int clickCount) {
    VoControl* const window = GetMouseTargetWindow();
    VoControl* const control = window ? &window->DescendantAt(GetCursorWindowPosition(*window)) : nullptr;
    if (clickCount == 1)
        firstClickedControl_ = control;
    else if (firstClickedControl_ != control)
        return;
    modifiers_ |= GetHeldButtonBit(button);
    SendMouseEvent(GetButtonEventKind(
        clickCount % 2 == 0 ? VoInputKind::kLeftDoubleClick : VoInputKind::kLeftPress, button));
}

void VoHostDesktop::ReleaseButton(VoClick button) {
    const std::uint8_t held = GetHeldButtonBit(button);
    if ((modifiers_ & held) != held)
        return; // the button wasn't pressed, or `PressButton` has ignored the press
    modifiers_ &= static_cast<std::uint8_t>(~held);
    SendMouseEvent(GetButtonEventKind(VoInputKind::kLeftRelease, button));
    // Notifies the window under the mouse. It may have received no events so far, because another window had
    // captured the mouse.
    SendMouseEvent(VoInputKind::kMouseMove);
}

void VoHostDesktop::TurnWheel(int delta) {
    SendMouseEvent(VoInputKind::kWheel, delta);
}

void VoHostDesktop::SendKeyEvent(VoInputKind kind, std::uint32_t key, bool isRepeat) {
    if (!activeWindow_)
        return;
    const VoRect rectangle = GetWindowRect(*activeWindow_);
    const VoLink<VoControl> window = activeWindow_, oldFocus = window->GetFocusedControl();
    SendInputEvent(*window, {.kind = kind,
                             .point = mousePosition_ - VoPoint{rectangle.left, rectangle.top},
                             .key = key,
                             .isRepeat = isRepeat});
    const VoControl* const newFocus = window ? window->GetFocusedControl() : nullptr;
    if (newFocus && oldFocus != newFocus)
        VoScrollIntoView(*newFocus);
}

void VoHostDesktop::PressKey(std::uint32_t key, bool isRepeat) {
    SendKeyEvent(VoInputKind::kKeyDown, key, isRepeat);
}

void VoHostDesktop::ReleaseKey(std::uint32_t key) {
    SendKeyEvent(VoInputKind::kKeyUp, key);
}

void VoHostDesktop::TypeCharacter(char16_t character) {
    SendKeyEvent(VoInputKind::kCharacter, character);
}

void VoHostDesktop::SetModifierKeys(std::uint8_t modifiers) {
    constexpr std::uint8_t kKeys = kVoControlHeld | kVoAltHeld | kVoShiftHeld;
    modifiers_ = static_cast<std::uint8_t>((modifiers_ & ~kKeys) | (modifiers & kKeys));
}

void VoHostDesktop::SetMouseCapture(VoControl& window, bool isCaptured) {
    captureWindow_ = isCaptured ? &window : nullptr;
}

VoPoint VoHostDesktop::GetCursorWindowPosition(const VoControl& window) {
    const VoRect rectangle = GetWindowRect(window);
    return mousePosition_ - VoPoint{rectangle.left, rectangle.top};
}

void VoHostDesktop::SetHoverTracking(VoControl& window, bool isOn) {
    if (isOn)
        hoveredWindow_ = &window;
    else if (hoveredWindow_ == &window)
        hoveredWindow_ = nullptr;
}

// Time

void VoHostDesktop::SetTimer(VoControl& control, std::optional<int> milliseconds) {
    std::erase_if(timers_, [&](const Timer& timer) { return !timer.control || timer.control == &control; });
    if (milliseconds)
        timers_.push_back({&control, std::max(*milliseconds, 1), currentTime_ + std::max(*milliseconds, 1)});
}

void VoHostDesktop::AdvanceTime(int milliseconds) {
    // A timer may open a modal window, whose loop also advances the clock, perhaps beyond `endTime`.
    // `std::max` makes sure that the clock never goes back.
    const std::int64_t endTime = currentTime_ + milliseconds;
    for (;;) {
        std::erase_if(timers_, [](const Timer& timer) { return !timer.control; });
        const auto nextTimer = std::ranges::min_element(timers_, {}, &Timer::nextTime);
        if (nextTimer == timers_.end() || nextTimer->nextTime > endTime)
            break;
        currentTime_ = std::max(currentTime_, nextTimer->nextTime);
        nextTimer->nextTime += nextTimer->interval;
        const VoGuiLock lock;
        VoControl& control = *nextTimer->control;
        control.OnTimer();
        ProcessEvents();
    }
    currentTime_ = std::max(currentTime_, endTime);
}

// Screenshots

VoRect VoHostDesktop::GetVisibleWindowBounds() const {
    VoRect allBounds;
    for (const auto& window : windowStack_)
        if (window->isVisible) {
            const VoRect& windowRect = window->rectangle;
            allBounds = allBounds.IsEmpty() ? windowRect
                                            : VoRect{std::min(allBounds.left, windowRect.left),
                                                     std::min(allBounds.top, windowRect.top),
                                                     std::max(allBounds.right, windowRect.right),
                                                     std::max(allBounds.bottom, windowRect.bottom)};
        }
    return allBounds;
}

void VoHostDesktop::CompositeWindow(const Window& window, VoBitmap& target, VoPoint position) {
    const VoRect targetRect = VoMakeRectAt(position, {window.bitmap.GetWidth(), window.bitmap.GetHeight()})
                                  .Intersect(target.GetBounds());
    for (int y = targetRect.top; y <= targetRect.bottom; ++y) {
        const auto sourceRow = window.bitmap.GetRow(y - position.y)
                                   .subspan(static_cast<std::size_t>(targetRect.left - position.x));
        const auto targetRow = target.GetRow(y).subspan(static_cast<std::size_t>(targetRect.left));
        for (int x = 0; x < targetRect.GetWidth(); ++x) {
            const VoPoint pointInWindow = {targetRect.left + x - position.x, y - position.y};
            std::uint8_t coverage = 255;
            if (window.shape.GetWidth() > 0)
                coverage =
                    pointInWindow.x < window.shape.GetWidth() && pointInWindow.y < window.shape.GetHeight()
                        ? window.shape.GetCoverage(pointInWindow.x, pointInWindow.y)
                        : 0;
            VoColor& pixel = targetRow[x];
            const VoColor sourceColor = sourceRow[x];
            if (coverage == 255)
                pixel = sourceColor.WithAlpha(255);
            else if (pixel.alpha == 0)
                pixel = sourceColor.WithAlpha(coverage);
            else if (coverage > 0)
                pixel = VoMix(pixel, sourceColor, coverage).WithAlpha(255);
        }
    }
}

VoBitmap VoHostDesktop::TakeScreenshot(const VoRect& area) {
    ProcessEvents();
    VoBitmap screenshot(area.GetWidth(), area.GetHeight());
    for (const auto& window : windowStack_)
        if (window->isVisible)
            CompositeWindow(*window, screenshot,
                            VoPoint{window->rectangle.left, window->rectangle.top} -
                                VoPoint{area.left, area.top});
    return screenshot;
}
