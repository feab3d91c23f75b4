/*
 * Routes input events through the tree of controls and keeps focus, hover, mouse capture, cursor
 * and timers up to date. An event enters `DispatchEvent` of one control, which forwards it to the
 * captured child, the child under the mouse or the focused child, with the point mapped to that
 * child, until a control handles it itself. An unhandled result travels back along the same path,
 * where each control can still use the event for a shortcut. `capturedChild_`, `hoveredChild_` and
 * `focusedChild_` each store one step of such a path, so a change to one control usually involves
 * its ancestors.
 */
#include "gui/control/window_data.h"

namespace {

/// Returns the mouse button of a press, release or double click: 0 for left, 1 for right, 2 for middle.
std::size_t GetButtonIndex(const VoInputEvent& event) {
    // The remainder works only while the kinds for presses, releases and double clicks form groups
    // of three in the order left, right, middle, with each group starting at a multiple of 3. A
    // kind with the value 4 gives 1, the right button.
    return static_cast<std::size_t>(event.kind) % 3;
}

} // namespace

// Dispatching events. A handler can open a menu, whose modal loop may destroy any control. `self` becomes
// null if this control is destroyed.

bool VoControl::DispatchEvent(const VoInputEvent& event) {
    const VoLink<VoControl> self(this);
    const bool isHandled =
        event.IsMouseEvent() ? DispatchMouseEvent(event, self) : DispatchNonMouseEvent(event, self);
    // `self` has to be checked before `OnUnhandledEvent` uses this control. If the control is
    // gone, the result is true, so that the callers further up the path stop processing the event.
    return isHandled || !self || OnUnhandledEvent(event, self);
}

// Tries the receivers in a fixed order: the style, the preview, the captured child, the enabled
// child under the mouse and finally this control.
bool VoControl::DispatchMouseEvent(const VoInputEvent& event, const VoLink<VoControl>& self) {
    // A link instead of a plain pointer, because the hover update and the filter below can run
    // handlers that destroy the child.
    const VoLink<VoControl> child(ChildAt(event.point));
    if (event.kind <= VoInputKind::kWheel)
        UpdateHover(event.point, child);
    if (!self || GetStyle().FilterEvent(*this, event))
        return true;
    if (!self || PreviewEvent(child, event) || !self)
        return false; // "not handled", so that the default controls still get the event
    // Precedes the use of the child under the mouse, so a captured child gets mouse events even
    // while the mouse is outside it.
    if (capturedChild_)
        return ForwardEvent(*capturedChild_, event);
    if (child && child->IsEnabledInTree() && child->IsShowing() && !HasMouseCapture())
        return ForwardEvent(*child, event);

    // A control only gets the release of a mouse button if it got the press.
    const bool isStrayRelease = event.IsRelease() && !pressedButtons_[GetButtonIndex(event)];
    // A stray release skips `HandleOwnEvent` completely, so it neither posts a click nor releases
    // a mouse capture.
    const bool isHandled = !isStrayRelease && HandleOwnEvent(event, self);
    if (self)
        UpdateCursor(event.point);
    return isHandled;
}

// Keys travel down the focus path, and each control on it previews them first. Preview shortcuts
// therefore run from the outermost control inwards, and the other shortcuts run outwards while
// unhandled results return through `DispatchEvent`.
bool VoControl::DispatchNonMouseEvent(const VoInputEvent& event, const VoLink<VoControl>& self) {
    if (GetStyle().FilterEvent(*this, event))
        return true;
    if (self && event.IsKeyEvent()) {
        if (PreviewEvent(focusedChild_, event))
            return true;
        // A focused control that is disabled or hidden keeps the focus if no other control can take it, but
        // gets no keys.
        if (self && window_->windowData_->focused && focusedChild_ && !isCollapsed_ &&
            focusedChild_->isVisible_ && focusedChild_->IsEnabledInTree())
            return ForwardEvent(*focusedChild_, event);
    }
    return self && HandleOwnEvent(event, self);
}

// `OnInputEvent` still finds a released button marked in `pressedButtons_`, because
// `PostClickEvents` clears the mark only afterwards.
bool VoControl::HandleOwnEvent(const VoInputEvent& event, const VoLink<VoControl>& self) {
    TrackInputState(event);
    bool isHandled = self && OnInputEvent(event);
    if (!self)
        return isHandled;
    // A control that has handled the press of a key also handles the release.
    if (event.kind == VoInputKind::kKeyDown)
        handledKey_ = isHandled ? event.key : 0;
    else if (handledKey_ != 0 && event.IsKeyUp(handledKey_))
        isHandled = true;
    PostClickEvents(event);
    return isHandled;
}

bool VoControl::OnUnhandledEvent(const VoInputEvent& event, const VoLink<VoControl>& self) {
    bool isHandled = HandleShortcut(event);
    if (!windowData_)
        return isHandled;
    // The loop runs on a copy, which stays valid if a call changes the list or destroys this
    // window.
    const auto defaultControls = windowData_->defaultControls;
    for (const VoLink<VoControl>& control : defaultControls)
        isHandled =
            isHandled || !self || (control && control->OnBorderMouseDown(MapEventTo(event, *control)));
    // Only a window gets this far, so `DescendantAt` searches the whole tree for the control that
    // needs help.
    if (self && event.IsKeyDown(kVoKeyF1) && options_.opensHelpOnF1)
        VoGetWindowsConfiguration()->ShowHelp(DescendantAt(event.point));
    return isHandled;
}

VoInputEvent VoControl::MapEventTo(VoInputEvent event, const VoControl& target) const {
    event.point = MapPointTo(event.point, target);
    return event;
}

// Runs the full dispatch of the target, including its own filter, preview and shortcuts.
bool VoControl::ForwardEvent(VoControl& target, const VoInputEvent& event) {
    return target.DispatchEvent(MapEventTo(event, target));
}

// A true result ends the dispatch in this control before a child or `OnInputEvent` sees the event.
// Border drags belong to the window, so other controls skip them through the test of
// `windowData_`.
bool VoControl::PreviewEvent(VoControl*, const VoInputEvent& event) {
    switch (event.kind) {
    case VoInputKind::kLeftRelease:
        return windowData_ && EndBorderDrag(event.point);
    case VoInputKind::kMouseMove:
        return windowData_ && OnBorderDragMove(event.point);
    case VoInputKind::kKeyDown:
        UpdateCursorAtMouse();
        // Escape first cancels a mouse capture. If there is none, the key goes on to the shortcuts
        // and, if still unused, to `OnInputEvent`.
        if (event.key == kVoKeyEscape && windowData_ && CancelMouseCapture())
            return true;
        return PostShortcutEvent(event, true);
    case VoInputKind::kKeyUp:
        UpdateCursorAtMouse();
        // Fires nothing. A true result just keeps the release of a shortcut key from the controls
        // further down the path.
        return HasShortcutFor(event, true);
    default:
        return false;
    }
}

bool VoControl::OnInputEvent(const VoInputEvent& event) {
    // Events other than key presses become 0 and end in the default case.
    switch (event.kind == VoInputKind::kKeyDown ? event.key : 0) {
    case kVoKeyTab:
    case kVoKeyLeft:
    case kVoKeyUp:
    case kVoKeyRight:
    case kVoKeyDown: {
        // Shift reverses only Tab. For the arrows the key alone decides: Left and Up go back,
        // Right and Down go forward.
        const bool isBack = event.key == kVoKeyTab ? event.IsHeld(kVoShiftHeld)
                                                   : event.key == kVoKeyLeft || event.key == kVoKeyUp;
        isBack ? FocusPrevious() : FocusNext();
        return true;
    }
    case kVoKeyEscape:
        if (!window_->options_.closesOnEscape)
            return false;
        // The key counts as handled even if `CanClose` refuses, so no control further up the path
        // reacts to it.
        if (window_->CanClose())
            window_->Close();
        return true;
    default:
        return false;
    }
}

/// Updates the focus, the mouse capture and the pressed buttons before the control handles the event. Also
/// closes a window with the option `closesOnDeactivation` when it becomes inactive.
void VoControl::TrackInputState(const VoInputEvent& event) {
    switch (event.kind) {
    case VoInputKind::kLeftPress:
    case VoInputKind::kRightPress:
    case VoInputKind::kMiddlePress:
        // A double click enters at the cases below, so only a press moves the focus or posts the
        // link click. The link click comes before the normal click, which waits for the release.
        SetFocus();
        if (event.kind == VoInputKind::kLeftPress && options_.isLink)
            PostClickEvent(VoClick::kLink, event.point);
        [[fallthrough]];
    case VoInputKind::kLeftDoubleClick:
    case VoInputKind::kRightDoubleClick:
    case VoInputKind::kMiddleDoubleClick:
        if (!HasMouseCapture())
            std::ranges::fill(pressedButtons_, false); // this control may have missed release events
        // Has to follow the check above, because it makes `HasMouseCapture` return true and
        // outdated marks would then stay.
        SetMouseCapture();
        // Also marks the button of a double click, so that the release after it isn't stray. That
        // release posts another single click.
        pressedButtons_[GetButtonIndex(event)] = true;
        RepaintIfShowsHover();
        break;
    case VoInputKind::kFocusGained:
    case VoInputKind::kFocusLost:
        if (!options_.isPassive)
            Repaint();
        break;
    case VoInputKind::kActivation:
        if (!windowData_)
            break;
        windowData_->isActive = event.isActive;
        Repaint();
        if (event.isActive)
            UpdateCursorAtMouse();
        else if (options_.closesOnDeactivation && !FindShownModalWindow())
            Close();
        break;
    default:
        break;
    }
}

/// Posts the click event for a release or double click. Also updates the pressed buttons and the mouse
/// capture.
void VoControl::PostClickEvents(const VoInputEvent& event) {
    if (event.kind == VoInputKind::kMouseLeave) {
        // Turns later releases into stray ones, so a button released after this event posts no
        // click.
        std::fill(std::begin(pressedButtons_), std::end(pressedButtons_), false);
        RepaintIfShowsHover();
        return;
    }
    if (!event.IsRelease() && !event.IsDoubleClick())
        return;
    const std::size_t button = GetButtonIndex(event);
    if (event.IsRelease()) {
        // If left and right are pressed, releasing left keeps the mark for right and the capture
        // stays. Releasing right then clears the last mark and ends the capture.
        pressedButtons_[button] = false;
        // Keep the mouse capture while another button is pressed.
        if (std::ranges::none_of(pressedButtons_, std::identity()))
            ReleaseMouseCapture();
        RepaintIfShowsHover();
    }
    // The click values must follow each other in the order left, right, middle. A right double
    // click has button 1 and gives `kLeftDouble` + 1.
    const VoClick firstClick = event.IsRelease() ? VoClick::kLeft : VoClick::kLeftDouble;
    PostClickEvent(static_cast<VoClick>(static_cast<std::size_t>(firstClick) + button), event.point);
}

/// Posts a click event with the point in the coordinates of the window. Ignores points outside
/// `controlRect_`, for example on the caption.
void VoControl::PostClickEvent(VoClick click, VoPoint point) {
    const auto& event = clickEvents_[static_cast<std::size_t>(click)];
    // The test below needs the point in the coordinates of this control. `ArrangeChildren` narrows
    // `controlRect_` to the area that the layouts leave free, so a click outside that area posts
    // nothing.
    const VoPoint pointInWindow = point + positionInWindow_;
    if (event && controlRect_.Contains(point))
        event->Fire(*VoGetWindowsConfiguration(), {nullptr, this, pointInWindow.x, pointInWindow.y});
}

void VoControl::RepaintIfShowsHover() {
    if (!options_.isPassive && options_.showsHover)
        Repaint();
}

// Shortcuts

bool VoControl::HandleShortcut(const VoInputEvent& event) {
    if (event.kind == VoInputKind::kKeyDown)
        return PostShortcutEvent(event, false);
    return event.kind == VoInputKind::kKeyUp && HasShortcutFor(event, false);
}

namespace {

VoOnKeyboardShortcutParams CreateShortcutParams(VoControl& control, const VoInputEvent& event,
                                                bool isPreview) {
    const VoPoint pointInWindow = event.point + control.GetPositionInWindow();
    return {.sender = &control,
            .keyCode = event.key,
            .modifiers = event.modifiers,
            .x = pointInWindow.x,
            .y = pointInWindow.y,
            .isPreview = isPreview};
}

} // namespace

bool VoControl::PostShortcutEvent(const VoInputEvent& event, bool isPreview) {
    if (!shortcuts_)
        return false;
    // Without the lowest three bits, a mouse button held during the key press doesn't keep a
    // shortcut from matching. For example, the modifiers 0x0C become 0x08.
    constexpr std::uint8_t kMouseButtonMask = 0x07;
    VoOnKeyboardShortcutParams params = CreateShortcutParams(*this, event, isPreview);
    params.modifiers &= static_cast<std::uint8_t>(~kMouseButtonMask);
    return shortcuts_->HasHandlerFor(params) && shortcuts_->Fire(*VoGetWindowsConfiguration(), params);
}

bool VoControl::HasShortcutFor(const VoInputEvent& event, bool isPreview) const {
    return shortcuts_ &&
           shortcuts_->HasHandlerFor(CreateShortcutParams(const_cast<VoControl&>(*this), event, isPreview));
}

// Mouse capture. Each control between the window and the capturing control stores its child on this path in
// `capturedChild_`.

void VoControl::SetMouseCapture() {
    const VoGuiLock lock;
    capturedChild_ = nullptr;
    window_->windowData_->hasMouseCapture = IsWindow();
    for (VoControl* control = this; control->parent_; control = control->parent_) {
        // Makes another hovered child leave first, so that the hover path and the capture path
        // lead to the same control.
        control->parent_->SetHoveredChild(control);
        control->parent_->capturedChild_ = control;
    }
    if (window_->windowData_->hasNativeWindow)
        VoGetWindowManager().SetMouseCapture(*window_, true);
}

// Starts at the parent, so the control's own `capturedChild_` stays. `CancelMouseCapture` relies
// on this.
void VoControl::ReleaseMouseCapture() {
    const VoGuiLock lock;
    for (VoControl* control = parent_; control; control = control->parent_)
        control->capturedChild_ = nullptr;
    window_->windowData_->hasMouseCapture = false;
    if (window_->windowData_->hasNativeWindow)
        VoGetWindowManager().SetMouseCapture(*window_, false);
}

// The capturing control is the end of the path and has no captured child itself. A window has no
// parent that could point to it, so its flag decides.
bool VoControl::HasMouseCapture() const {
    return !capturedChild_ && (parent_ ? parent_->capturedChild_ == this : windowData_->hasMouseCapture);
}

bool VoControl::CancelMouseCapture() {
    const VoGuiLock lock;
    VoControl& window = *window_;
    WindowData& windowData = *window.windowData_;
    if (!windowData.hasMouseCapture && !window.capturedChild_)
        return false;
    if (std::exchange(windowData.isDragged, false))
        VoGetWindowManager().DrawTrackingFrame(window, nullptr);
    windowData.draggedEdges = 0;
    // Leaves `capturedChild_` of the window set, so that `OnMouseLeave` can still follow the path
    // and notify the controls on it.
    window.ReleaseMouseCapture();
    window.OnMouseLeave();
    const VoPoint mouse = window.GetCursorPosition();
    // Has an effect only now, because `UpdateHover` does nothing during a capture.
    window.UpdateHover(mouse, window.ChildAt(mouse));
    return true;
}

// Hovering

void VoControl::SetHoveredChild(VoControl* child) {
    if (hoveredChild_ == child)
        return;
    if (hoveredChild_)
        hoveredChild_->OnMouseLeaveWindow();
    // Must come last, because `OnMouseLeaveWindow` of the old child sets this field to null.
    hoveredChild_ = child;
}

void VoControl::UpdateHover(VoPoint point, VoControl* child) {
    // The hover state is frozen while the mouse is captured or the window is dragged.
    if (capturedChild_ || HasMouseCapture() || (windowData_ && windowData_->isDragged))
        return;
    SetHoveredChild(child);
    const bool isOnControl = VoGetWindowManager().IgnoresShapeForHover() || IsPointOnControl(point);
    if (isOnControl && !isHovered_)
        OnMouseEnter();
    else if (!isOnControl && isHovered_)
        OnMouseLeaveWindow();
}

/// Dispatches a mouse-enter or mouse-leave event at the position of the mouse. A child under the mouse may
/// get the event.
void VoControl::DispatchEnterOrLeave(VoInputKind kind) {
    DispatchEvent(
        {.kind = kind, .point = GetCursorPosition(), .modifiers = VoGetWindowManager().GetModifierKeys()});
}

void VoControl::OnMouseEnter() {
    // Set before the dispatch, so that a nested hover update doesn't enter this control a second
    // time.
    isHovered_ = true;
    RepaintIfShowsHover();
    if (parent_)
        parent_->hoveredChild_ = this;
    DispatchEnterOrLeave(VoInputKind::kMouseEnter);
    if (windowData_)
        VoGetWindowManager().SetHoverTracking(*this, true);
}

void VoControl::OnMouseLeave() {
    if (capturedChild_)
        capturedChild_->OnMouseLeave();
    // Cleared before the dispatch below, which would otherwise forward the leave event to the
    // captured child.
    capturedChild_ = nullptr;
    SetHoveredChild(nullptr);
    isHovered_ = false;
    RepaintIfShowsHover();
    DispatchEnterOrLeave(VoInputKind::kMouseLeave);
}

void VoControl::OnMouseLeaveWindow() {
    if (windowData_)
        VoGetWindowManager().SetHoverTracking(*this, false);
    // Descends the hover path recursively, so the innermost hovered control gets its leave event
    // first.
    SetHoveredChild(nullptr);
    isHovered_ = false;
    capturedChild_ = nullptr;
    RepaintIfShowsHover();
    if (parent_)
        parent_->hoveredChild_ = nullptr;
    DispatchEnterOrLeave(VoInputKind::kMouseLeave);
}

// Cursor

VoCursor VoControl::GetCursor(VoPoint point) const {
    if (windowData_) {
        const int edges = HitTestBorder(point);
        const bool isLeftOrRightEdge = (edges & (kVoLeftEdge | kVoRightEdge)) != 0;
        const bool isTopOrBottomEdge = (edges & (kVoTopEdge | kVoBottomEdge)) != 0;
        // Two adjoining edges mean a corner: left and top give `kSize`, left alone gives
        // `kArrowLeftRight`.
        if (isLeftOrRightEdge || isTopOrBottomEdge)
            return isLeftOrRightEdge && isTopOrBottomEdge ? VoStdCursor::kSize
                   : isLeftOrRightEdge                    ? VoStdCursor::kArrowLeftRight
                                                          : VoStdCursor::kArrowUpDown;
    }
    if (options_.isLink)
        return VoStdCursor::kLink;
    // Checked after `isLink`, so a passive link still shows the link cursor.
    if (options_.isPassive && parent_)
        return parent_->GetCursor(MapPointTo(point, *parent_));
    return VoStdCursor::kArrow;
}

void VoControl::UpdateCursor(VoPoint point) {
    // A custom cursor is used as it is, while the style can replace a standard one depending on
    // the visual state.
    const VoCursor cursor = IsActive() ? GetCursor(point) : VoCursor();
    VoGetWindowManager().SetCursor(
        *this, cursor.custom ? cursor : GetStyle().GetCursor(cursor.standard, this, GetVisualState()));
}

void VoControl::UpdateCursorAtMouse() {
    if (!window_->windowData_->hasNativeWindow)
        return;
    const VoPoint point = GetCursorPosition();
    if (!IsPointOnControl(point))
        return;
    VoControl& control = DescendantAt(point);
    control.UpdateCursor(MapPointTo(point, control));
}

VoPoint VoControl::GetCursorPosition() const {
    return VoGetWindowManager().GetCursorWindowPosition(*window_) - positionInWindow_;
}

// Timers

void VoControl::StartTimer(int milliseconds) {
    const VoGuiLock lock;
    hasTimer_ = true;
    VoGetWindowManager().SetTimer(*this, milliseconds);
}

void VoControl::StopTimer() {
    // Without a running timer, the window manager isn't called at all.
    if (!std::exchange(hasTimer_, false))
        return;
    const VoGuiLock lock;
    VoGetWindowManager().SetTimer(*this, std::nullopt);
}
