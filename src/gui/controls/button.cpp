#include "gui/controls/button.h"

#include "graphics/blend_mode.h"
#include "gui/content/content_layout.h"
#include "gui/description/members.h"

namespace {

// Milliseconds of a repeater button.
constexpr int kFirstDelay = 200;
constexpr int kLeastInterval = 40;

} // namespace

struct VoButton::Members {
    static constexpr VoMember<VoButton> kAttributes[] = {
        {"switchable", &VoButton::isSwitchable_},
        {"unswitchable", &VoButton::isUnswitchable_},
        {"switched", &VoButton::SetSwitched},
        {"switchedvalue", &VoButton::switchedValue_},
        {"unswitchedvalue", &VoButton::unswitchedValue_},
        {"modalvalue",
         [](VoButton& button, const VoString& text) { button.modalValue_ = VoParse<VoModalValue>(text); }},
        {"showbackground",
         [](VoButton& button, const VoString& text) {
             button.SetControlType(text.ToInteger64() != 0 ? VoControlType::kButton
                                                           : VoControlType::kNoBackground);
         }},
    };
};

VoButton::VoButton(VoControl* parent, const VoString& name, const VoContentDataRef& content)
    : VoControlContent(parent, name, content) {
    Options().showsHover = true;
    SetControlType(VoControlType::kButton);
    VoButton::OnContentChanged();
    ApplyStyleSize();
}

void VoButton::SetDefault() {
    SetFont(VoStdFont::kBold);
    AddDefaultControl(*this);
}

void VoButton::Click(VoPoint point) {
    const VoGuiLock lock;
    if (isSwitchable_) {
        SetSwitched(!IsSwitched());
        NotifyChange();
    }
    const VoPoint place = point + GetPositionInWindow();
    clicked_.Fire(*VoGetWindowsConfiguration(), {nullptr, this, place.x, place.y});
    if (modalValue_ != VoModalValue::kNone)
        EndModal(static_cast<int>(modalValue_));
}

// The switch

bool VoButton::IsSwitched() const {
    return choice_ ? *choice_ == switchedValue_ : *state_;
}

void VoButton::SetSwitched(bool isSwitched) {
    if (isSwitched == IsSwitched())
        return;
    if (!choice_) {
        *state_ = isSwitched;
        Repaint();
    } else if (isSwitched || isUnswitchable_) {
        *choice_ = isSwitched ? switchedValue_ : unswitchedValue_;
        RepaintChoices(GetWindow());
    }
}

void VoButton::RepaintChoices(VoControl& control) const {
    for (const auto& child : control.GetChildren()) {
        if (const auto* button = dynamic_cast<const VoButton*>(child.get());
            button && button->choice_ == choice_)
            child->Repaint();
        RepaintChoices(*child);
    }
}

void VoButton::SetSwitchedContent(const VoContentDataRef& content) {
    switchedContent_ = content;
    switchedContent_.Edit().alignment = VoAlignment::kCenter;
    hasSwitchedContent_ = true;
    Repaint();
}

void VoButton::BindSwitchState(bool* variable) {
    state_ = variable ? VoValueSource<bool>::To(*variable) : VoValueSource<bool>(*state_);
    Repaint();
}

void VoButton::BindSwitchValue(int* variable) {
    choice_ = variable;
    Repaint();
}

void VoButton::SetSwitchedValue(int value) {
    switchedValue_ = value;
    Repaint();
}

void VoButton::SetUnswitchedValue(int value) {
    unswitchedValue_ = value;
    Repaint();
}

// Attributes and state

void VoButton::LoadXmlAttributes(const VoXMLItem& element) {
    VoControlContent::LoadXmlAttributes(element);
    VoReadMembers(*this, element, Members::kAttributes);
}

bool VoButton::SaveState(VoXMLItem& state) const {
    const bool hasState = VoControlContent::SaveState(state);
    if (!isSwitchable_ && !choice_)
        return hasState;
    state.SetInteger("switched", IsSwitched());
    return true;
}

void VoButton::LoadState(const VoXMLItem& state) {
    VoControlContent::LoadState(state);
    // A choice that was off says nothing about which one was on.
    const bool isSwitched = state.GetInteger("switched", IsSwitched()) != 0;
    if (isSwitchable_ || (choice_ && isSwitched))
        SetSwitched(isSwitched);
}

// Look

VoPoint VoButton::ComputeMinimalSize() {
    const VoPoint size = VoControlContent::ComputeMinimalSize();
    return hasSwitchedContent_ ? VoMax(size, VoMeasureContent(*switchedContent_, *VoScopedDrawer(*this)))
                               : size;
}

std::uint8_t VoButton::GetVisualState() const {
    const auto state = static_cast<std::uint8_t>(VoControlContent::GetVisualState() & ~kVoStatePressed);
    return IsSwitched() || IsHeld() ? state | kVoStatePressed : state;
}

VoControlFace VoButton::GetFace() const {
    return {.isSwitch = isSwitchable_ || choice_, .isSwitched = IsSwitched(), .isHeld = IsHeld()};
}

void VoButton::DrawByStyle(VoDrawer& drawer) const {
    const std::uint8_t state = GetVisualState();
    const std::uint8_t share = (state & kVoStatePressed) != 0 ? 70 : (state & kVoStateHovered) != 0 ? 30 : 0;
    if (GetControlType() == VoControlType::kNoBackground && share != 0) {
        // Only a veil over whatever lies behind.
        const auto opacity = static_cast<std::uint8_t>(drawer.GetImageAlpha());
        drawer.FillRectangle(GetOwnRect(),
                             drawer.GetStyleValue(VoStdColor::kShape).Faded(share).Faded(opacity),
                             VoBlendMode::kAlphablend);
    }
    VoControlContent::DrawByStyle(drawer);
}

const VoContentDataRef& VoButton::GetContent() const {
    return hasSwitchedContent_ && IsSwitched() ? switchedContent_ : VoControlContent::GetContent();
}

void VoButton::OnContentChanged() {
    content_.Edit().alignment = VoAlignment::kCenter;
}

// Input

bool VoButton::OnInputEvent(const VoInputEvent& event) {
    if (event.kind == VoInputKind::kPress || event.kind == VoInputKind::kDoubleClick) {
        isHeldByMouse_ = true;
        Repaint();
        OnPress(event.point);
        return true;
    }
    if (event.kind == VoInputKind::kRelease) {
        isHeldByMouse_ = false;
        Repaint();
        OnRelease(event.point, IsPointOnControl(event.point));
        return true;
    }
    if (event.kind == VoInputKind::kLeave)
        LetGo(isHeldByMouse_, event.point);
    else if (event.kind == VoInputKind::kFocusLost)
        LetGo(isHeldByKey_, event.point);
    return HandleEnter(event) || VoControlContent::OnInputEvent(event);
}

void VoButton::LetGo(bool& isHeld, VoPoint point) {
    if (!std::exchange(isHeld, false))
        return;
    Repaint();
    OnRelease(point, false);
}

bool VoButton::HandleEnter(const VoInputEvent& event) {
    if (event.IsKeyDown(kVoKeyEnter)) {
        if (!std::exchange(isHeldByKey_, true)) {
            Repaint();
            OnPress(event.point);
        }
        return true;
    }
    if (!event.IsKeyUp(kVoKeyEnter))
        return false;
    // The key may have gone down on another control, or in another window.
    const bool wasHeld = std::exchange(isHeldByKey_, false);
    if (wasHeld)
        Repaint();
    OnRelease(event.point, wasHeld);
    return true;
}

bool VoButton::OnBorderMouseDown(const VoInputEvent& event) {
    return IsEnabledInTree() && IsShowing() && HandleEnter(event);
}

void VoButton::OnRelease(VoPoint point, bool isClick) {
    if (isClick)
        Click(point);
}

// Repeating

void VoRepeaterButton::OnPress(VoPoint point) {
    if (interval_ != 0)
        return; // held by the mouse and by Enter
    Click(point);
    interval_ = kFirstDelay;
    StartTimer(interval_);
}

void VoRepeaterButton::OnTimer() {
    // What a click has opened, a message perhaps, gets the release. Or there is nothing more to click for.
    if (!IsActive() || !IsEnabledInTree() || !IsShowing())
        return OnRelease({}, false);
    Click(GetCursorPosition());
    interval_ = std::max(interval_ * 9 / 10, kLeastInterval);
    StartTimer(interval_);
}

void VoRepeaterButton::OnRelease(VoPoint, bool) {
    interval_ = 0;
    StopTimer();
}
