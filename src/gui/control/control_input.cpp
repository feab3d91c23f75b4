#include "gui/control/window_part.h"

namespace {

/// Of a press, release or double click: its place in `VoClick`.
std::size_t GetButton(const VoInputEvent& event) {
    return static_cast<std::size_t>(event.kind) % 3;
}

} // namespace

// The road of an event. A menu that a control opens runs a loop of its own, in which any control may end: `self`
// tells whether this one did.

bool VoControl::DispatchEvent(const VoInputEvent& event) {
    const VoLink<VoControl> self(this);
    const bool isHandled = event.IsMouse() ? DispatchMouse(event, self) : DispatchOther(event, self);
    return isHandled || !self || OfferUnusedEvent(event, self);
}

bool VoControl::DispatchMouse(const VoInputEvent& event, const VoLink<VoControl>& self) {
    const VoLink<VoControl> child(ChildAt(event.point));
    if (event.kind <= VoInputKind::kWheel)
        UpdateHover(event.point, child);
    if (!self || GetStyle().FilterEvent(*this, event))
        return true;
    if (!self || PreviewEvent(child, event) || !self)
        return false; // the default controls are still offered what the preview kept from the child
    if (capturedChild_)
        return ForwardEvent(*capturedChild_, event);
    if (child && child->IsEnabledInTree() && child->IsShowing() && !HasMouseCapture())
        return ForwardEvent(*child, event);

    // Whoever saw the press gets the release.
    const bool isStrayRelease = event.IsRelease() && !pressed_[GetButton(event)];
    const bool isHandled = !isStrayRelease && HandleEvent(event, self);
    if (self)
        UpdateCursor(event.point);
    return isHandled;
}

bool VoControl::DispatchOther(const VoInputEvent& event, const VoLink<VoControl>& self) {
    if (GetStyle().FilterEvent(*this, event))
        return true;
    if (self && event.IsKey()) {
        if (PreviewEvent(focusedChild_, event))
            return true;
        // Who can't be used now keeps the focus if nobody else takes it, but hears no keys.
        if (self && window_->windowPart_->focused && focusedChild_ && !isCollapsed_ &&
            focusedChild_->isVisible_ && focusedChild_->IsEnabledInTree())
            return ForwardEvent(*focusedChild_, event);
    }
    return self && HandleEvent(event, self);
}

bool VoControl::HandleEvent(const VoInputEvent& event, const VoLink<VoControl>& self) {
    TrackInputState(event);
    bool isHandled = self && OnInputEvent(event);
    if (!self)
        return isHandled;
    // Whoever used the press of a key uses its release, too.
    if (event.kind == VoInputKind::kKeyDown)
        usedKey_ = isHandled ? event.key : 0;
    else if (usedKey_ != 0 && event.IsKeyUp(usedKey_))
        isHandled = true;
    PostClicks(event);
    return isHandled;
}

bool VoControl::OfferUnusedEvent(const VoInputEvent& event, const VoLink<VoControl>& self) {
    bool isHandled = OfferShortcut(event);
    if (!windowPart_)
        return isHandled;
    const auto defaultControls = windowPart_->defaultControls;
    for (const VoLink<VoControl>& control : defaultControls)
        isHandled = isHandled || !self || (control && control->OnBorderMouseDown(MapEvent(event, *control)));
    if (self && event.IsKeyDown(kVoKeyF1) && options_.asksForHelp)
        VoGetWindowsConfiguration()->ShowHelp(DescendantAt(event.point));
    return isHandled;
}

VoInputEvent VoControl::MapEvent(VoInputEvent event, const VoControl& target) const {
    event.point = MapPoint(event.point, target);
    return event;
}

bool VoControl::ForwardEvent(VoControl& target, const VoInputEvent& event) {
    return target.DispatchEvent(MapEvent(event, target));
}

bool VoControl::PreviewEvent(VoControl*, const VoInputEvent& event) {
    switch (event.kind) {
    case VoInputKind::kRelease:
        return windowPart_ && EndBorderDrag(event.point);
    case VoInputKind::kMove:
        return windowPart_ && OnBorderDragMove(event.point);
    case VoInputKind::kKeyDown:
        UpdateCursorAtMouse();
        if (event.key == kVoKeyEscape && windowPart_ && LetGoOfMouse())
            return true;
        return PostShortcut(event, true);
    case VoInputKind::kKeyUp:
        UpdateCursorAtMouse();
        return HasShortcut(event, true);
    default:
        return false;
    }
}

bool VoControl::OnInputEvent(const VoInputEvent& event) {
    switch (event.kind == VoInputKind::kKeyDown ? event.key : 0) {
    case kVoKeyTab:
    case kVoKeyLeft:
    case kVoKeyUp:
    case kVoKeyRight:
    case kVoKeyDown: {
        const bool isBack = event.key == kVoKeyTab ? event.IsHeld(kVoShiftHeld)
                                                   : event.key == kVoKeyLeft || event.key == kVoKeyUp;
        isBack ? FocusPrevious() : FocusNext();
        return true;
    }
    case kVoKeyEscape:
        if (!window_->options_.closeOnEscape)
            return false;
        if (window_->CanClose())
            window_->Close();
        return true;
    default:
        return false;
    }
}

/// What a control remembers of an event before it handles it. A window that loses the activation may close here.
void VoControl::TrackInputState(const VoInputEvent& event) {
    switch (event.kind) {
    case VoInputKind::kPress:
    case VoInputKind::kRightPress:
    case VoInputKind::kMiddlePress:
        SetFocus();
        if (event.kind == VoInputKind::kPress && options_.isLink)
            PostClick(VoClick::kLink, event.point);
        [[fallthrough]];
    case VoInputKind::kDoubleClick:
    case VoInputKind::kRightDoubleClick:
    case VoInputKind::kMiddleDoubleClick:
        if (!HasMouseCapture())
            std::ranges::fill(pressed_, false); // somebody else has got their releases
        SetMouseCapture();
        pressed_[GetButton(event)] = true;
        RepaintForMouse();
        break;
    case VoInputKind::kFocusGained:
    case VoInputKind::kFocusLost:
        if (!options_.isPassive)
            Repaint();
        break;
    case VoInputKind::kActivation:
        if (!windowPart_)
            break;
        windowPart_->isActive = event.isActive;
        Repaint();
        if (event.isActive)
            UpdateCursorAtMouse();
        else if (options_.closeOnDeactivate && !FindShownModalWindow())
            Close();
        break;
    default:
        break;
    }
}

/// Turns releases and double clicks into click events.
void VoControl::PostClicks(const VoInputEvent& event) {
    if (event.kind == VoInputKind::kLeave) {
        std::fill(std::begin(pressed_), std::end(pressed_), false);
        RepaintForMouse();
        return;
    }
    if (!event.IsRelease() && !event.IsDoubleClick())
        return;
    const std::size_t button = GetButton(event);
    if (event.IsRelease()) {
        pressed_[button] = false;
        if (std::ranges::none_of(pressed_, std::identity())) // else another button may still drag
            ReleaseMouseCapture();
        RepaintForMouse();
    }
    const VoClick first = event.IsRelease() ? VoClick::kLeft : VoClick::kLeftDouble;
    PostClick(static_cast<VoClick>(static_cast<std::size_t>(first) + button), event.point);
}

/// Whoever listens hears of the place in the window.
void VoControl::PostClick(VoClick click, VoPoint point) {
    const auto& event = clicks_[static_cast<std::size_t>(click)];
    const VoPoint place = point + positionInWindow_;
    if (event && controlRect_.Contains(point))
        event->Fire(*VoGetWindowsConfiguration(), {nullptr, this, place.x, place.y});
}

void VoControl::RepaintForMouse() {
    if (!options_.isPassive && options_.showsHover)
        Repaint();
}

// Shortcuts

bool VoControl::OfferShortcut(const VoInputEvent& event) {
    if (event.kind == VoInputKind::kKeyDown)
        return PostShortcut(event, false);
    return event.kind == VoInputKind::kKeyUp && HasShortcut(event, false);
}

namespace {

VoOnKeyboardShortcutParams MakeShortcutParams(VoControl& control, const VoInputEvent& event, bool isPreview) {
    const VoPoint place = event.point + control.GetPositionInWindow();
    return {.sender = &control,
            .keyCode = event.key,
            .modifiers = event.modifiers,
            .x = place.x,
            .y = place.y,
            .isPreview = isPreview};
}

} // namespace

bool VoControl::PostShortcut(const VoInputEvent& event, bool isPreview) {
    if (!shortcuts_)
        return false;
    constexpr std::uint8_t kMouseButtons = 0x07;
    VoOnKeyboardShortcutParams params = MakeShortcutParams(*this, event, isPreview);
    params.modifiers &= static_cast<std::uint8_t>(~kMouseButtons);
    return shortcuts_->HasHandlerFor(params) && shortcuts_->Fire(*VoGetWindowsConfiguration(), params);
}

bool VoControl::HasShortcut(const VoInputEvent& event, bool isPreview) const {
    return shortcuts_ &&
           shortcuts_->HasHandlerFor(MakeShortcutParams(const_cast<VoControl&>(*this), event, isPreview));
}

// Capture. Each control on the way from the window to the one that holds the mouse knows the next.

void VoControl::SetMouseCapture() {
    const VoGuiLock lock;
    capturedChild_ = nullptr;
    window_->windowPart_->isCaptured = IsWindow();
    for (VoControl* control = this; control->parent_; control = control->parent_) {
        control->parent_->SetHoveredChild(control);
        control->parent_->capturedChild_ = control;
    }
    if (window_->windowPart_->hasNativeWindow)
        VoGetWindowManager().SetMouseCapture(*window_, true);
}

void VoControl::ReleaseMouseCapture() {
    const VoGuiLock lock;
    for (VoControl* control = parent_; control; control = control->parent_)
        control->capturedChild_ = nullptr;
    window_->windowPart_->isCaptured = false;
    if (window_->windowPart_->hasNativeWindow)
        VoGetWindowManager().SetMouseCapture(*window_, false);
}

bool VoControl::HasMouseCapture() const {
    return !capturedChild_ && (parent_ ? parent_->capturedChild_ == this : windowPart_->isCaptured);
}

bool VoControl::LetGoOfMouse() {
    const VoGuiLock lock;
    VoControl& window = *window_;
    WindowPart& part = *window.windowPart_;
    if (!part.isCaptured && !window.capturedChild_)
        return false;
    if (std::exchange(part.isDragged, false))
        VoGetWindowManager().DrawTrackingFrame(window, nullptr);
    part.grabbedEdges = 0;
    window.ReleaseMouseCapture();
    window.OnMouseLeave();
    const VoPoint mouse = window.GetCursorPosition();
    window.UpdateHover(mouse, window.ChildAt(mouse));
    return true;
}

// Hover

void VoControl::SetHoveredChild(VoControl* child) {
    if (hoveredChild_ == child)
        return;
    if (hoveredChild_)
        hoveredChild_->OnMouseLeaveWindow();
    hoveredChild_ = child;
}

void VoControl::UpdateHover(VoPoint point, VoControl* child) {
    if (capturedChild_ || HasMouseCapture() || (windowPart_ && windowPart_->isDragged))
        return;
    SetHoveredChild(child);
    const bool isOn = VoGetWindowManager().HoversWithoutShape() || IsPointOnControl(point);
    if (isOn && !isHovered_)
        OnMouseEnter();
    else if (!isOn && isHovered_)
        OnMouseLeaveWindow();
}

/// A child may get it, if the mouse is on one.
void VoControl::SendMouseNotice(VoInputKind kind) {
    DispatchEvent(
        {.kind = kind, .point = GetCursorPosition(), .modifiers = VoGetWindowManager().GetModifierKeys()});
}

void VoControl::OnMouseEnter() {
    isHovered_ = true;
    RepaintForMouse();
    if (parent_)
        parent_->hoveredChild_ = this;
    SendMouseNotice(VoInputKind::kEnter);
    if (windowPart_)
        VoGetWindowManager().SetHoverTracking(*this, true);
}

void VoControl::OnMouseLeave() {
    if (capturedChild_)
        capturedChild_->OnMouseLeave();
    capturedChild_ = nullptr;
    SetHoveredChild(nullptr);
    isHovered_ = false;
    RepaintForMouse();
    SendMouseNotice(VoInputKind::kLeave);
}

void VoControl::OnMouseLeaveWindow() {
    if (windowPart_)
        VoGetWindowManager().SetHoverTracking(*this, false);
    SetHoveredChild(nullptr);
    isHovered_ = false;
    capturedChild_ = nullptr;
    RepaintForMouse();
    if (parent_)
        parent_->hoveredChild_ = nullptr;
    SendMouseNotice(VoInputKind::kLeave);
}

// Cursor

VoCursor VoControl::GetCursor(VoPoint point) const {
    if (windowPart_) {
        const int edges = HitTestBorder(point);
        const bool isSide = (edges & (kVoLeftEdge | kVoRightEdge)) != 0;
        const bool isEnd = (edges & (kVoTopEdge | kVoBottomEdge)) != 0;
        if (isSide || isEnd)
            return isSide && isEnd ? VoStdCursor::kSize
                   : isSide        ? VoStdCursor::kArrowLeftRight
                                   : VoStdCursor::kArrowUpDown;
    }
    if (options_.isLink)
        return VoStdCursor::kLink;
    if (options_.isPassive && parent_)
        return parent_->GetCursor(MapPoint(point, *parent_));
    return VoStdCursor::kArrow;
}

void VoControl::UpdateCursor(VoPoint point) {
    const VoCursor cursor = IsActive() ? GetCursor(point) : VoCursor();
    VoGetWindowManager().SetCursor(
        *this, cursor.own ? cursor : GetStyle().GetCursor(cursor.standard, this, GetVisualState()));
}

void VoControl::UpdateCursorAtMouse() {
    if (!window_->windowPart_->hasNativeWindow)
        return;
    const VoPoint point = GetCursorPosition();
    if (!IsPointOnControl(point))
        return;
    VoControl& control = DescendantAt(point);
    control.UpdateCursor(MapPoint(point, control));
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
    if (!std::exchange(hasTimer_, false))
        return;
    const VoGuiLock lock;
    VoGetWindowManager().SetTimer(*this, std::nullopt);
}
