#include "gui/controls/tracker.h"

#include "gui/description/members.h"
#include "gui/dialogs/text_dialog.h"

VoTracker::VoTracker(VoControl* parent, const VoString& name, std::shared_ptr<VoValue> value,
                     std::shared_ptr<VoValue> maximum)
    : VoControlValue(parent, name, std::move(value), std::move(maximum)) {
    SetControlType(VoControlType::kTracker);
    Options().showsHover = true;
    Hints().ratio.y = 0;
    ApplyStyleSize();
}

void VoTracker::StepValue(int steps, End end) {
    const VoGuiLock lock;
    if (VoValue* value = GetEnd(end))
        ShowMove(value->Step(steps));
}

void VoTracker::SetNormalizedValue(double position, End end) {
    const VoGuiLock lock;
    if (VoValue* value = GetEnd(end))
        ShowMove(value->SetNormalized(position > 0 ? std::min(position, 1.0) : 0.0));
}

/// An end that is taken past the other one becomes that one.
void VoTracker::ShowMove(bool hasMoved) {
    if (hasMoved && GetValue() && GetMaximum() && GetMaximum()->GetNormalized() < GetValue()->GetNormalized())
        havePassed_ = !havePassed_;
    ShowChange(hasMoved);
}

void VoTracker::ResetValues() {
    const VoGuiLock lock;
    const bool isValueChanged = GetValue() && GetValue()->Reset();
    const bool isMaximumChanged = GetMaximum() && GetMaximum()->Reset();
    ShowChange(isValueChanged || isMaximumChanged);
}

void VoTracker::TypeValue(End end) {
    if (!GetEnd(end))
        return;
    const VoLink<VoTracker> self(this);
    const VoString shown = GetEnd(end)->GetDisplayText();
    VoString text = shown;
    const VoContentDataRef info({.text = VoTranslate("Enter new value")});
    if (!VoEditTextDialog::Run(info, text, true, this) || !self || !GetEnd(end))
        return;
    const VoGuiLock lock;
    // What was shown may be rounded, and is no reason to change the value.
    if (text != shown)
        GetEnd(end)->SetDisplayText(text);
    Invalidate();
    NotifyChange();
}

// Input

VoTracker::End VoTracker::GetSteppedEnd(const VoInputEvent& event) const {
    return GetMaximum() && event.IsHeld(kVoControlHeld) ? End::kMaximum : End::kValue;
}

VoTracker::End VoTracker::GetDraggedEnd(End end) const {
    if (!havePassed_)
        return end;
    return end == End::kValue ? End::kMaximum : End::kValue;
}

bool VoTracker::IsTextHit(const VoInputEvent& event) const {
    return allowsTextEntry_ &&
           (event.IsHeld(kVoShiftHeld) || GetStyle().GetTrackerRect(*this).Contains(event.point));
}

void VoTracker::FollowPointer(const VoInputEvent& event, End end) {
    SetNormalizedValue(pulledFrom_ ? *pulledFrom_ + GetPositionsOf(event.point.x - pressed_.x)
                                   : GetStyle().GetTrackerPosition(*this, event.point.x),
                       end);
}

/// How far a way takes the value, measured in the middle: a style knows no positions beyond the ends.
double VoTracker::GetPositionsOf(int way) const {
    const int quarter = std::max(GetShownSize().x / 4, 1);
    const double half =
        GetStyle().GetTrackerPosition(*this, 3 * quarter) - GetStyle().GetTrackerPosition(*this, quarter);
    return half * way / (2 * quarter);
}

bool VoTracker::OnInputEvent(const VoInputEvent& event) {
    switch (event.kind) {
    case VoInputKind::kPress:
    case VoInputKind::kDoubleClick:
        return Press(event, End::kValue);
    case VoInputKind::kRightPress:
    case VoInputKind::kRightDoubleClick:
        return Press(event, End::kMaximum);
    case VoInputKind::kMiddlePress:
    case VoInputKind::kMiddleDoubleClick:
        StartFineDrag(event);
        return true;
    case VoInputKind::kRelease:
        return Release(event, End::kValue);
    case VoInputKind::kRightRelease:
        return GetMaximum() || drag_ == Drag::kFine ? Release(event, End::kMaximum)
                                                    : VoControlValue::OnInputEvent(event);
    case VoInputKind::kMiddleRelease:
        drag_ = Drag::kNone;
        return true;
    case VoInputKind::kLeave: // a dialog gets the release
        drag_ = Drag::kNone;
        return VoControlValue::OnInputEvent(event);
    case VoInputKind::kMove:
        return Move(event) || VoControlValue::OnInputEvent(event);
    case VoInputKind::kWheel:
        StepValue(event.GetNotches(), GetSteppedEnd(event));
        return true;
    case VoInputKind::kKeyDown:
        return PressKey(event) || VoControlValue::OnInputEvent(event);
    default:
        return VoControlValue::OnInputEvent(event);
    }
}

void VoTracker::StartFineDrag(const VoInputEvent& event) {
    drag_ = Drag::kFine;
    havePassed_ = false;
    lastY_ = event.point.y + GetPositionInWindow().y;
}

/// A number that is taken and moved pulls the value along from where it stands.
bool VoTracker::StartPull(const VoInputEvent& event, End end) {
    if (!GetEnd(end) || VoIsNear(event.point, pressed_, kVoClickWay))
        return false;
    drag_ = Drag::kValue;
    pulledFrom_ = GetEnd(end)->GetNormalized();
    return true;
}

bool VoTracker::Press(const VoInputEvent& event, End end) {
    havePassed_ = false;
    if (event.IsHeld(kVoAltHeld)) {
        StartFineDrag(event);
    } else if (IsTextHit(event)) {
        drag_ = Drag::kText;
        pressed_ = event.point;
    } else if (end == End::kMaximum && !GetMaximum()) {
        ResetValues();
    } else {
        drag_ = Drag::kValue;
        pulledFrom_.reset();
        FollowPointer(event, end);
    }
    return true;
}

bool VoTracker::Release(const VoInputEvent& event, End end) {
    const Drag drag = std::exchange(drag_, Drag::kNone);
    if (drag == Drag::kValue)
        FollowPointer(event, GetDraggedEnd(end));
    else if (drag == Drag::kText && IsPointOnControl(event.point))
        TypeValue(end);
    return true;
}

bool VoTracker::Move(const VoInputEvent& event) {
    if (drag_ == Drag::kFine) {
        const int y = event.point.y + GetPositionInWindow().y;
        StepValue(std::exchange(lastY_, y) - y, GetDraggedEnd(GetSteppedEnd(event)));
        return true;
    }
    const bool isRight = !IsPressed(VoClick::kLeft) && IsPressed(VoClick::kRight) && GetMaximum();
    if (drag_ == Drag::kNone || (!IsPressed(VoClick::kLeft) && !isRight))
        return false;
    const End end = GetDraggedEnd(isRight ? End::kMaximum : End::kValue);
    if (drag_ == Drag::kText && !StartPull(event, end))
        return true;
    FollowPointer(event, end);
    return true;
}

bool VoTracker::PressKey(const VoInputEvent& event) {
    const End end = GetSteppedEnd(event);
    switch (event.key) {
    case kVoKeyHome:
    case kVoKeyEnd:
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
    const bool isText = GetStyle().GetTrackerRect(*this).Contains(point) ||
                        (VoGetWindowManager().GetModifierKeys() & kVoShiftHeld) != 0;
    return allowsTextEntry_ && isText ? VoStdCursor::kLink : VoControlValue::GetCursor(point);
}

void VoTracker::GetHelpText(VoXMLItem& hint) const {
    VoControlValue::GetHelpText(hint);
    constexpr const char* kDescription =
        "Tracker is an alternative to common knob control. However tracker is typically quite smaller, easy "
        "to use, capable of quite high precision and provides you immediate text or similar representation "
        "of value you are editing.";
    if (GetMaximum())
        VoFillHint(hint, kDescription,
                   {"Click/drag using <control>left mouse button</control> to change the bottom limit.",
                    "Hold <control>Shift key</control> and click <control>left mouse button</control> to "
                    "edit bottom text value.",
                    "Similarly use <control>right mouse button</control> to setup top limit.",
                    "Hold <control>Shift key</control> and click <control>right mouse button</control> to "
                    "edit top text value.",
                    "Use <control>mouse wheel</control> or <control>arrow keys</control>, or click and drag "
                    "vertically using <control>middle mouse button</control> or using <control>left mouse "
                    "button while holding Alt</control> to modify the bottom limit value more accurately.",
                    "<control>Home key</control> configures minimal possible value, conversely end key "
                    "setups maximal one. Hold <control>Ctrl key</control> to apply remarked tasks to the top "
                    "limit value."});
    else
        VoFillHint(hint, kDescription,
                   {"Click/drag using <control>left mouse button</control> to change the value.",
                    "Click using <control>right mouse button</control> to setup default value.",
                    "Use <control>mouse wheel</control> or <control>arrow keys</control> or click and drag "
                    "vertically using <control>middle mouse button</control> or using <control>left mouse "
                    "button while holding Alt</control> to modify the value more accurately.",
                    "<control>Home key</control> configures minimal possible value, conversely <control>end "
                    "key</control> setups maximal one.",
                    "Hold <control>Shift key</control> and click <control>left mouse button</control> to "
                    "edit the text value."});
}
