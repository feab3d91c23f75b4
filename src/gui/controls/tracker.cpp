/*
 * Turns mouse, wheel and key input into changes of one value or of the two ends of a range. A
 * press chooses a drag mode, mouse moves act according to that mode, and the release ends it.
 * Steps and absolute positions go through `OnEndMoved`, which notices when the dragged end has
 * passed the other one, so that later moves in the same drag are redirected by `GetDraggedEnd`.
 * Resetting and typing a value bypass that check, because they aren't part of a drag.
 */
#include "gui/controls/tracker.h"

#include "gui/description/attribute_bindings.h"
#include "gui/dialogs/text_dialog.h"

VoTracker::VoTracker(VoControl* parent, const VoString& name, std::shared_ptr<VoValue> value,
                     std::shared_ptr<VoValue> maximum)
    : VoControlValue(parent, name, std::move(value), std::move(maximum)) {
    SetControlType(VoControlType::kTracker);
    GetOptions().showsHover = true;
    GetLayoutHints().stretchFactor.y = 0;
    ApplyStyleSize();
}

// Does nothing if the tracker has no value for `end`.
void VoTracker::StepValue(int steps, RangeEnd end) {
    const VoGuiLock lock;
    if (VoValue* value = GetEndValue(end))
        OnEndMoved(value->Step(steps));
}

void VoTracker::SetNormalizedValue(double normalized, RangeEnd end) {
    const VoGuiLock lock;
    // The comparison is false for NaN, so NaN becomes 0 instead of reaching the value. For
    // example, 1.3 becomes 1 and -0.2 becomes 0.
    if (VoValue* value = GetEndValue(end))
        OnEndMoved(value->SetNormalized(normalized > 0 ? std::min(normalized, 1.0) : 0.0));
}

/// Reports a changed value. If the dragged end of the range has passed the other end, `Invalidate` swaps the
/// two values. The drag must then continue with the other end.
void VoTracker::OnEndMoved(bool hasValueChanged) {
    // If the range is 0.4 to 0.6 and the lower end is dragged to 0.7, the flag flips and the drag
    // goes on with the upper end. Passing back flips it again. Equal ends haven't passed each
    // other. The comparison must come before the report below, because the ends are in order again
    // after the swap.
    if (hasValueChanged && GetValue() && GetMaximum() &&
        GetMaximum()->GetNormalized() < GetValue()->GetNormalized())
        areEndsSwapped_ = !areEndsSwapped_;
    OnValueSetByUser(hasValueChanged);
}

void VoTracker::ResetValues() {
    const VoGuiLock lock;
    // Both resets are separate statements, so that the short-circuit of `||` below can't skip the
    // maximum.
    const bool isValueChanged = GetValue() && GetValue()->Reset();
    const bool isMaximumChanged = GetMaximum() && GetMaximum()->Reset();
    OnValueSetByUser(isValueChanged || isMaximumChanged);
}

void VoTracker::EditValueAsText(RangeEnd end) {
    if (!GetEndValue(end))
        return;
    // The tracker may be destroyed or lose its value while the dialog is open. Both are therefore
    // tested again after `Run`, and `self` must be tested before any member is used.
    const VoLink<VoTracker> self(this);
    const VoString oldText = GetEndValue(end)->GetDisplayText();
    VoString text = oldText;
    const VoContentDataRef info({.text = VoTranslate("Enter new value")});
    if (!VoEditTextDialog::Run(info, text, true, this) || !self || !GetEndValue(end))
        return;
    // Locked only after the dialog has closed, so the lock isn't held while the user types.
    const VoGuiLock lock;
    // The displayed text may be rounded. If the user hasn't changed it, keep the exact value.
    if (text != oldText)
        GetEndValue(end)->SetDisplayText(text);
    // Comes before the notification, so that ends typed in the wrong order are swapped before
    // listeners read them.
    Invalidate();
    NotifyChange();
}

// Input

VoTracker::RangeEnd VoTracker::GetRangeEndToStep(const VoInputEvent& event) const {
    // Without a maximum, Ctrl has no effect and the single value is stepped.
    return GetMaximum() && event.IsHeld(kVoControlHeld) ? RangeEnd::kMaximum : RangeEnd::kValue;
}

VoTracker::RangeEnd VoTracker::GetDraggedEnd(RangeEnd end) const {
    if (!areEndsSwapped_)
        return end;
    return end == RangeEnd::kValue ? RangeEnd::kMaximum : RangeEnd::kValue;
}

// While Shift is held, the whole control counts as the displayed text.
bool VoTracker::IsTextHit(const VoInputEvent& event) const {
    return allowsTextEntry_ &&
           (event.IsHeld(kVoShiftHeld) || GetStyle().GetTrackerRect(*this).Contains(event.point));
}

// A relative drag adds the whole distance since the press to the starting value, instead of adding
// each move to the current value. Small movements therefore aren't lost if the value snaps to
// steps. An absolute drag takes the value under the mouse.
void VoTracker::SetValueFromMouse(const VoInputEvent& event, RangeEnd end) {
    SetNormalizedValue(relativeDragStart_
                           ? *relativeDragStart_ + ConvertDistanceToNormalized(event.point.x - pressPoint_.x)
                           : GetStyle().GetTrackerPosition(*this, event.point.x),
                       end);
}

/// Converts a distance in pixels to a change of the normalized value. The scale is measured in the middle of
/// the slider, because the style clamps positions beyond the ends.
double VoTracker::ConvertDistanceToNormalized(int distance) const {
    // With a width of 200, a quarter is 50, and the style is asked for the positions 50 and 150.
    // If they are 0.25 and 0.75, then `half` is 0.5, and 10 pixels change the value by 0.5 * 10 /
    // 100 = 0.05. The minimum of 1 prevents a division by zero in a control narrower than 4
    // pixels.
    const int quarter = std::max(GetCurrentSize().x / 4, 1);
    const double half =
        GetStyle().GetTrackerPosition(*this, 3 * quarter) - GetStyle().GetTrackerPosition(*this, quarter);
    return half * distance / (2 * quarter);
}

bool VoTracker::OnInputEvent(const VoInputEvent& event) {
    switch (event.kind) {
    case VoInputKind::kLeftPress:
    case VoInputKind::kLeftDoubleClick:
        return OnMousePress(event, RangeEnd::kValue);
    case VoInputKind::kRightPress:
    case VoInputKind::kRightDoubleClick:
        return OnMousePress(event, RangeEnd::kMaximum);
    case VoInputKind::kMiddlePress:
    case VoInputKind::kMiddleDoubleClick:
        StartFineDrag(event);
        return true;
    case VoInputKind::kLeftRelease:
        return OnMouseRelease(event, RangeEnd::kValue);
    case VoInputKind::kRightRelease:
        // Alt with the right button starts a fine drag even without a maximum, so that release has
        // to end the drag here.
        return GetMaximum() || dragMode_ == DragMode::kFine ? OnMouseRelease(event, RangeEnd::kMaximum)
                                                            : VoControlValue::OnInputEvent(event);
    case VoInputKind::kMiddleRelease:
        dragMode_ = DragMode::kNone;
        return true;
    case VoInputKind::kMouseLeave: // if a dialog has opened, it gets the release event
        dragMode_ = DragMode::kNone;
        return VoControlValue::OnInputEvent(event);
    case VoInputKind::kMouseMove:
        return OnMouseMove(event) || VoControlValue::OnInputEvent(event);
    case VoInputKind::kWheel:
        StepValue(event.GetWheelNotches(), GetRangeEndToStep(event));
        return true;
    case VoInputKind::kKeyDown:
        return OnKeyDown(event) || VoControlValue::OnInputEvent(event);
    default:
        return VoControlValue::OnInputEvent(event);
    }
}

void VoTracker::StartFineDrag(const VoInputEvent& event) {
    dragMode_ = DragMode::kFine;
    // The middle button gets here without passing through `OnMousePress`, so the flag from an
    // earlier drag must be cleared here, too.
    areEndsSwapped_ = false;
    lastMouseY_ = event.point.y + GetPositionInWindow().y;
}

/// Called while the mouse moves after a press on the displayed text. Starts to drag the value relative to its
/// current position. Returns false until the mouse has moved far enough.
bool VoTracker::StartRelativeDrag(const VoInputEvent& event, RangeEnd end) {
    constexpr int kMaxTapMovement = 5; // a finger moves further during a tap than a mouse during a click
    if (!GetEndValue(end) || VoIsNear(event.point, pressPoint_, ScaleWidth(kMaxTapMovement)))
        return false;
    dragMode_ = DragMode::kValue;
    // The distance still counts from `pressPoint_`, so the movement up to the threshold is applied
    // as soon as the drag begins.
    relativeDragStart_ = GetEndValue(end)->GetNormalized();
    return true;
}

// The order of the tests sets the priority: Alt wins over the text, and the text wins over
// resetting or moving the value. A plain press moves the value to the mouse at once, without
// waiting for a move.
bool VoTracker::OnMousePress(const VoInputEvent& event, RangeEnd end) {
    areEndsSwapped_ = false;
    if (event.IsHeld(kVoAltHeld)) {
        StartFineDrag(event);
    } else if (IsTextHit(event)) {
        dragMode_ = DragMode::kText;
        pressPoint_ = event.point;
    } else if (end == RangeEnd::kMaximum && !GetMaximum()) {
        // A single value has no upper end that the right button could move, so the press resets
        // the value and starts no drag.
        ResetValues();
    } else {
        dragMode_ = DragMode::kValue;
        relativeDragStart_.reset();
        SetValueFromMouse(event, end);
    }
    return true;
}

bool VoTracker::OnMouseRelease(const VoInputEvent& event, RangeEnd end) {
    // The mode is cleared first, because the tracker may no longer exist when `EditValueAsText`
    // returns. A mode that is still `kText` means that the mouse has stayed near the press point,
    // so this was a click on the text.
    const DragMode dragMode = std::exchange(dragMode_, DragMode::kNone);
    if (dragMode == DragMode::kValue)
        SetValueFromMouse(event, GetDraggedEnd(end));
    else if (dragMode == DragMode::kText && IsPointOnControl(event.point))
        EditValueAsText(end);
    return true;
}

bool VoTracker::OnMouseMove(const VoInputEvent& event) {
    if (dragMode_ == DragMode::kFine) {
        const int y = event.point.y + GetPositionInWindow().y;
        // Coordinates grow downwards, so moving up from 100 to 97 gives 3 steps up. Ctrl is read
        // with each move, so the user can change to the other end during the drag.
        StepValue(std::exchange(lastMouseY_, y) - y, GetDraggedEnd(GetRangeEndToStep(event)));
        return true;
    }
    // If both buttons are held, the left one decides which end moves.
    const bool isRight = !IsPressed(VoClick::kLeft) && IsPressed(VoClick::kRight) && GetMaximum();
    if (dragMode_ == DragMode::kNone || (!IsPressed(VoClick::kLeft) && !isRight))
        return false;
    const RangeEnd end = GetDraggedEnd(isRight ? RangeEnd::kMaximum : RangeEnd::kValue);
    // Moves below the threshold are consumed without changing the value, so the press can still
    // become a click.
    if (dragMode_ == DragMode::kText && !StartRelativeDrag(event, end))
        return true;
    SetValueFromMouse(event, end);
    return true;
}

bool VoTracker::OnKeyDown(const VoInputEvent& event) {
    const RangeEnd end = GetRangeEndToStep(event);
    switch (event.key) {
    case kVoKeyHome:
    case kVoKeyEnd:
        // The comparison converts to 1.0 for End and to 0.0 for Home.
        SetNormalizedValue(event.key == kVoKeyEnd, end);
        return true;
    case kVoKeyLeft:
    case kVoKeyDown:
        StepValue(-1, end);
        return true;
    case kVoKeyRight:
    case kVoKeyUp:
        StepValue(1, end);
        return true;
    default:
        return false;
    }
}

VoCursor VoTracker::GetCursor(VoPoint point) const {
    // No input event is at hand here, so the state of Shift comes from the window manager. The
    // condition matches `IsTextHit`, so the link cursor appears where a press would count as a
    // press on the text.
    const bool isText = GetStyle().GetTrackerRect(*this).Contains(point) ||
                        (VoGetWindowManager().GetModifierKeys() & kVoShiftHeld) != 0;
    return allowsTextEntry_ && isText ? VoStdCursor::kLink : VoControlValue::GetCursor(point);
}

void VoTracker::GetHelpText(VoXMLItem& hint) const {
    VoControlValue::GetHelpText(hint);
    constexpr const char* kDescription =
        "Tracker is an alternative to common knob control. It is typically smaller, easy to use, quite "
        "precise, and shows the value that you are editing, for example as text.";
    if (GetMaximum())
        VoFillHelpText(
            hint, kDescription,
            {"Click/drag using <control>left mouse button</control> to change the bottom limit.",
             "Hold <control>Shift key</control> and click <control>left mouse button</control> to "
             "edit bottom text value.",
             "Similarly use <control>right mouse button</control> to change the top limit.",
             "Hold <control>Shift key</control> and click <control>right mouse button</control> to "
             "edit top text value.",
             "Use <control>mouse wheel</control> or <control>arrow keys</control>, or click and drag "
             "vertically using <control>middle mouse button</control> or using <control>left mouse "
             "button while holding Alt</control> to modify the bottom limit value more accurately.",
             "<control>Home key</control> sets the minimal possible value, <control>end key</control> the "
             "maximal one. Hold <control>Ctrl key</control> to change the top limit in the same way."});
    else {
        VoFillHelpText(
            hint, kDescription,
            {"Click/drag using <control>left mouse button</control> to change the value.",
             "Click beside the displayed value using <control>right mouse button</control> to set the "
             "default value.",
             "Use <control>mouse wheel</control> or <control>arrow keys</control> or click and drag "
             "vertically using <control>middle mouse button</control> or using <control>left mouse "
             "button while holding Alt</control> to modify the value more accurately.",
             "<control>Home key</control> sets the minimal possible value, <control>end key</control> the "
             "maximal one."});
        if (allowsTextEntry_)
            VoAddUsageHints(hint, {"Hold <control>Shift key</control> and click <control>left mouse "
                                   "button</control> to edit the text value."});
    }
}
