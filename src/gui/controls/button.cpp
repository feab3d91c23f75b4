#include "gui/controls/button.h"

#include "graphics/blend_mode.h"
#include "gui/content/content_layout.h"
#include "gui/description/attribute_bindings.h"

namespace {

// Times of a repeater button in milliseconds.
constexpr int kFirstRepeatDelay = 200;
constexpr int kMinRepeatInterval = 40;

} // namespace

struct VoButton::Members {
    static constexpr VoAttributeBinding<VoButton> kAttributes[] = {
        {"switchable", &VoButton::isSwitchable_},
        {"unswitchable", &VoButton::canSwitchOff_},
        {"switched", &VoButton::SetSwitched},
        {"switchedvalue", &VoButton::switchedValue_},
        {"unswitchedvalue", &VoButton::unswitchedValue_},
        {"modalvalue", [](VoButton& button,
                          const VoString& text) { button.modalValue_ = VoParseEnum<VoModalValue>(text); }},
        {"showbackground",
         [](VoButton& button, const VoString& text) {
             button.SetControlType(text.ToInteger64() != 0 ? VoControlType::kButton
                                                           : VoControlType::kNoBackground);
         }},
    };
};

VoButton::VoButton(VoControl* parent, const VoString& name, const VoContentDataRef& content)
    : VoControlContent(parent, name, content) {
    GetOptions().showsHover = true;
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
    const VoPoint pointInWindow = point + GetPositionInWindow();
    clickEvent_.Fire(*VoGetWindowsConfiguration(), {nullptr, this, pointInWindow.x, pointInWindow.y});
    if (modalValue_ != VoModalValue::kNone)
        EndModal(static_cast<int>(modalValue_));
}

// Switches

bool VoButton::IsSwitched() const {
    return choiceVariable_ ? *choiceVariable_ == switchedValue_ : *switchState_;
}

void VoButton::SetSwitched(bool isSwitched) {
    if (isSwitched == IsSwitched())
        return;
    if (!choiceVariable_) {
        *switchState_ = isSwitched;
        Repaint();
    } else if (isSwitched || canSwitchOff_) {
        *choiceVariable_ = isSwitched ? switchedValue_ : unswitchedValue_;
        RepaintButtonsWithSameVariable(GetWindow());
    }
}

void VoButton::RepaintButtonsWithSameVariable(VoControl& parent) const {
    for (const auto& child : parent.GetChildren()) {
        if (const auto* button = dynamic_cast<const VoButton*>(child.get());
            button && button->choiceVariable_ == choiceVariable_)
            child->Repaint();
        RepaintButtonsWithSameVariable(*child);
    }
}

void VoButton::SetSwitchedContent(const VoContentDataRef& content) {
    switchedContent_ = content;
    switchedContent_.Edit().alignment = VoAlignment::kCenter;
    hasSwitchedContent_ = true;
    Repaint();
}

void VoButton::BindSwitchState(bool* variable) {
    switchState_ =
        variable ? VoValueSource<bool>::FromVariable(*variable) : VoValueSource<bool>(*switchState_);
    Repaint();
}

void VoButton::BindSwitchValue(int* variable) {
    choiceVariable_ = variable;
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

// XML attributes and saved state

void VoButton::LoadXmlAttributes(const VoXMLItem& element) {
    VoControlContent::LoadXmlAttributes(element);
    VoReadAttributes(*this, element, Members::kAttributes);
}

bool VoButton::SaveState(VoXMLItem& state) const {
    const bool hasState = VoControlContent::SaveState(state);
    if (!isSwitchable_ && !choiceVariable_)
        return hasState;
    state.SetInteger("switched", IsSwitched());
    return true;
}

void VoButton::LoadState(const VoXMLItem& state) {
    VoControlContent::LoadState(state);
    // If several buttons share a variable, only the button that was switched on restores the variable.
    const bool isSwitched = state.GetInteger("switched", IsSwitched()) != 0;
    if (isSwitchable_ || (choiceVariable_ && isSwitched))
        SetSwitched(isSwitched);
}

// Painting

VoPoint VoButton::ComputeMinimalSize() {
    const VoPoint size = VoControlContent::ComputeMinimalSize();
    return hasSwitchedContent_ ? VoMax(size, VoMeasureContent(*switchedContent_, *VoScopedDrawer(*this)))
                               : size;
}

std::uint8_t VoButton::GetVisualState() const {
    const auto state = static_cast<std::uint8_t>(VoControlContent::GetVisualState() & ~kVoStatePressed);
    return IsSwitched() || IsHeldDown() ? state | kVoStatePressed : state;
}

VoControlDisplayState VoButton::GetDisplayState() const {
    return {
        .isSwitch = isSwitchable_ || choiceVariable_, .isSwitched = IsSwitched(), .isHeldDown = IsHeldDown()};
}

void VoButton::DrawByStyle(VoDrawer& drawer) const {
    const std::uint8_t state = GetVisualState();
    const std::uint8_t overlayAlpha = (state & kVoStatePressed) != 0   ? 70
                                      : (state & kVoStateHovered) != 0 ? 30
                                                                       : 0;
    if (GetControlType() == VoControlType::kNoBackground && overlayAlpha != 0) {
        // A button without a background shows a translucent overlay while it is hovered or pressed.
        const auto opacity = static_cast<std::uint8_t>(drawer.GetImageAlpha());
        drawer.FillRectangle(
            GetOwnRect(),
            drawer.GetStyleValue(VoStdColor::kShape).WithScaledAlpha(overlayAlpha).WithScaledAlpha(opacity),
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
    if (event.kind == VoInputKind::kLeftPress || event.kind == VoInputKind::kLeftDoubleClick) {
        isHeldByMouse_ = true;
        Repaint();
        OnPress(event.point);
        return true;
    }
    if (event.kind == VoInputKind::kLeftRelease) {
        isHeldByMouse_ = false;
        Repaint();
        OnRelease(event.point, IsPointOnControl(event.point));
        return true;
    }
    if (event.kind == VoInputKind::kMouseLeave)
        CancelPress(isHeldByMouse_, event.point);
    else if (event.kind == VoInputKind::kFocusLost)
        CancelPress(isHeldByKey_, event.point);
    return OnEnterKey(event) || VoControlContent::OnInputEvent(event);
}

void VoButton::CancelPress(bool& isHeld, VoPoint point) {
    if (!std::exchange(isHeld, false))
        return;
    Repaint();
    OnRelease(point, false);
}

bool VoButton::OnEnterKey(const VoInputEvent& event) {
    if (event.IsKeyDown(kVoKeyEnter)) {
        if (!std::exchange(isHeldByKey_, true)) {
            Repaint();
            OnPress(event.point);
        }
        return true;
    }
    if (!event.IsKeyUp(kVoKeyEnter))
        return false;
    // If Enter was pressed on another control or in another window, its release isn't a click on this button.
    const bool wasHeld = std::exchange(isHeldByKey_, false);
    if (wasHeld)
        Repaint();
    OnRelease(event.point, wasHeld);
    return true;
}

bool VoButton::OnBorderMouseDown(const VoInputEvent& event) {
    return IsEnabledInTree() && IsShowing() && OnEnterKey(event);
}

void VoButton::OnRelease(VoPoint point, bool isClick) {
    if (isClick)
        Click(point);
}

// Repeating

void VoRepeaterButton::OnPress(VoPoint point) {
    if (repeatInterval_ != 0)
        return; // the button is already pressed, by the mouse or by Enter
    Click(point);
    repeatInterval_ = kFirstRepeatDelay;
    StartTimer(repeatInterval_);
}

void VoRepeaterButton::OnTimer() {
    // If the click has opened another window, that window gets the release event. A button that was disabled
    // or hidden gets no release event either. In these cases the repetition must end here.
    if (!IsActive() || !IsEnabledInTree() || !IsShowing())
        return OnRelease({}, false);
    Click(GetCursorPosition());
    repeatInterval_ = std::max(repeatInterval_ * 9 / 10, kMinRepeatInterval);
    StartTimer(repeatInterval_);
}

void VoRepeaterButton::OnRelease(VoPoint, bool) {
    repeatInterval_ = 0;
    StopTimer();
}
