#include "gui/controls/check_box.h"

#include "gui/content/content_layout.h"
#include "gui/description/attribute_bindings.h"

namespace {

int ClampState(int state) {
    return std::clamp(state, 0, static_cast<int>(VoCheckBoxState::kGrayed));
}

} // namespace

struct VoCheckBox::Members {
    static constexpr VoAttributeBinding<VoCheckBox> kAttributes[] = {
        {"threestate", &VoCheckBox::SetThreeState},
        {"default",
         [](VoCheckBox& box, const VoString& text) { box.defaultState_ = text.ToInteger64() != 0; }},
        {"check",
         [](VoCheckBox& box, const VoString& text) {
             box.SetState(text.ToInteger64() != 0 ? VoCheckBoxState::kOn : VoCheckBoxState::kOff);
         }},
    };
};

VoCheckBox::VoCheckBox(VoControl* parent, const VoString& name, const VoContentDataRef& content,
                       const VoValueSource<int>& state)
    : VoControlContent(parent, name, content), state_(state) {
    *state_ = defaultState_ = ClampState(*state_);
    SetControlType(VoControlType::kCheckBox);
    GetOptions().showsHover = true;
    GetLayoutHints().stretchFactor.y = 0;
    ApplyStyleSize();
}

VoCheckBox::~VoCheckBox() {
    LeaveGroup();
}

void VoCheckBox::LeaveGroup() {
    if (group_)
        std::erase(group_->members_, this);
}

VoCheckBoxState VoCheckBox::GetState() const {
    return static_cast<VoCheckBoxState>(ClampState(*state_));
}

void VoCheckBox::StoreState(int state) {
    if (*state_ == state)
        return;
    *state_ = state;
    Repaint();
}

void VoCheckBox::SetState(VoCheckBoxState state) {
    const VoGuiLock lock;
    if (*state_ == static_cast<int>(state))
        return;
    StoreState(static_cast<int>(state));
    if (group_)
        group_->Select(*this);
}

void VoCheckBox::BindState(int& variable) {
    state_ = VoValueSource<int>::FromVariable(variable);
    Repaint();
}

void VoCheckBox::SetThreeState(bool isThreeState) {
    isThreeState_ = isThreeState;
    UpdateLayout();
}

void VoCheckBox::SetStateIcon(VoStdIcon icon, VoColor color) {
    icon_ = icon;
    iconColor_ = color;
    Repaint();
}

void VoCheckBox::Toggle() {
    const VoGuiLock lock;
    SetState(static_cast<VoCheckBoxState>(isThreeState_ ? (ClampState(*state_) + 1) % 3 : *state_ == 0));
    NotifyChange();
}

void VoCheckBox::SetLabel(VoControl* label) {
    if (label && label != GetLabel()) {
        label->GetOptions().isLink = true;
        for (const VoClick clickKind : {VoClick::kLink, VoClick::kLeftDouble})
            label->GetClickEvent(clickKind).Connect(*this, [this] {
                SetFocus();
                Toggle();
            });
    }
    VoControlContent::SetLabel(label);
}

void VoCheckBox::LoadXmlAttributes(const VoXMLItem& element) {
    VoControlContent::LoadXmlAttributes(element);
    VoReadAttributes(*this, element, Members::kAttributes);
}

bool VoCheckBox::SaveState(VoXMLItem& state) const {
    VoControlContent::SaveState(state);
    state.SetInteger("check", *state_);
    return true;
}

void VoCheckBox::LoadState(const VoXMLItem& state) {
    VoControlContent::LoadState(state);
    StoreState(ClampState(state.GetInteger("check", defaultState_)));
}

VoControlDisplayState VoCheckBox::GetDisplayState() const {
    return {.checkState = GetState(), .checkIcon = icon_, .checkColor = iconColor_};
}

VoPoint VoCheckBox::ComputeMinimalSize() {
    return VoControlContent::ComputeMinimalSize() + VoPoint{GetBoxWidth(), 0};
}

void VoCheckBox::AdjustClientArea(VoRect& control, VoRect& client) {
    control.left += GetBoxWidth();
    client.left += GetBoxWidth();
}

VoRect VoCheckBox::GetHitTestRect() const {
    VoRect mouseRect = GetOwnRect();
    if (GetCaptionType() != VoCaptionType::kNone || !GetCaptionButtons().empty())
        return mouseRect;
    const VoContentData& content = *GetContent();
    const bool isLeftAligned =
        (static_cast<int>(content.alignment) & 1) != 0 && (content.textFlags & 3) == kVoTextLeft;
    const VoRect area = GetClientRect();
    if (isLeftAligned && !area.IsEmpty())
        mouseRect.right = std::min(
            mouseRect.right,
            area.left + VoMeasureContentSizeForWidth(content, *VoScopedDrawer(*this), area.GetWidth()).x - 1);
    return mouseRect;
}

bool VoCheckBox::OnInputEvent(const VoInputEvent& event) {
    if (event.kind == VoInputKind::kLeftPress || event.kind == VoInputKind::kLeftDoubleClick) {
        if (IsPointOnControl(event.point))
            Toggle();
        return true;
    }
    if (!event.IsKeyDown(kVoKeyEnter) && !event.IsKeyDown(kVoKeySpace))
        return VoControlContent::OnInputEvent(event);
    if (!event.isRepeat)
        Toggle();
    return true;
}

void VoCheckBoxGroup::Add(VoCheckBox& member) {
    member.LeaveGroup();
    members_.push_back(&member);
    member.group_ = this;
}

void VoCheckBoxGroup::Clear() {
    for (VoCheckBox* member : members_)
        member->group_ = nullptr;
    members_.clear();
}

void VoCheckBoxGroup::Select(VoCheckBox& member) {
    for (VoCheckBox* groupMember : members_)
        groupMember->StoreState(groupMember == &member);
    selected_ = &member;
}
