#include "gui/controls/zoomer.h"

#include "core/rounding.h"
#include "core/text/formatter.h"
#include "graphics/icons.h"
#include "gui/controls/button.h"
#include "gui/controls/scroll_bar.h"
#include "gui/description/members.h"
#include "gui/layout/stack.h"

namespace {

/// The scroll bar's last unit. The range is spread over all of them.
constexpr int kLastUnit = (1 << 30) - 1;
constexpr double kZoomFactor = 0.5;
/// A notch of the wheel, in pages.
constexpr double kWheelStep = 0.15;
constexpr double kLeastDifference = 2.3e-308;

} // namespace

struct VoZoomer::Members {
    static constexpr VoMember<VoZoomer> kAttributes[] = {
        {"vomin", &VoZoomer::minimum_},           {"vomax", &VoZoomer::maximum_},
        {"minpagesize", &VoZoomer::minimalPage_}, {"pagesize", &VoZoomer::page_},
        {"position", &VoZoomer::position_},
    };
    static constexpr VoStateMember<VoZoomer> kState[] = {
        {"vomin", &VoZoomer::minimum_},
        {"vomax", &VoZoomer::maximum_},
        {"pos", &VoZoomer::position_},
        {"pagesize", &VoZoomer::page_},
    };
};

VoZoomer::VoZoomer(VoControl* parent, const VoString& name) : VoControl(parent, name) {
    SetControlType(VoControlType::kEmpty);
    Options().isTabStop = false;
    ApplyStyleSize();
}

VoZoomer::VoZoomer(VoControl* parent, const VoString& name, VoAxis axis, double minimum, double maximum,
                   unsigned buttons, double minimalPage)
    : VoZoomer(parent, name) {
    minimalPage_ = minimalPage;
    AddParts(axis, buttons);
    SetViewRange(minimum, maximum, minimum, maximum - minimum, VoNotify::kNo);
}

void VoZoomer::AddParts(VoAxis axis, unsigned buttons) {
    scrollBar_ = &Add<VoScrollBar>("ScrollBar", axis);
    scrollBar_->GetChangeEvent().Connect(*this, [this] { OnScrollBarChanged(); });
    SetClientControl(scrollBar_);
    if ((buttons & kZoomDefault) != 0)
        zoomDefault_ = AddButton(axis, "ZoomDefault", VoStdIcon::kZoomDefault, &VoZoomer::ResetView);
    if ((buttons & kZoomOut) != 0)
        zoomOut_ = AddButton(axis, "ZoomOut", VoStdIcon::kZoomOut, &VoZoomer::ZoomOut);
    if ((buttons & kZoomIn) != 0)
        zoomIn_ = AddButton(axis, "ZoomIn", VoStdIcon::kZoomIn, &VoZoomer::ZoomIn);
}

VoButton* VoZoomer::AddButton(VoAxis axis, const VoString& name, VoStdIcon icon,
                              void (VoZoomer::*click)(VoNotify)) {
    VoButton& button = Add<VoButton>(name, icon);
    button.SetControlType(VoControlType::kNoBackground);
    button.Options().useParentHelp = true;
    button.Options().isTabStop = false;
    button.Hints().alignment = VoAlignment::kCenter;
    button.GetClickEvent().Connect(*this, [this, click] { (this->*click)(VoNotify::kYes); });
    const VoSide side = axis == VoAxis::kHorizontal ? VoSide::kRight : VoSide::kBottom;
    AddLayout<VoLayoutSide>(side).Place(button);
    return &button;
}

void VoZoomer::SetView(VoNotify notify) {
    const VoGuiLock lock;
    const double range = maximum_ - minimum_;
    page_ = std::max(std::min(range, page_), minimalPage_);
    position_ = std::max(std::min(position_, maximum_ - page_), minimum_);
    if (scrollBar_) {
        const double units = (std::abs(range) >= kVoNothing ? 1 / range : 1) * kLastUnit;
        scrollBar_->SetRange(0, kLastUnit, VoTruncate<int>((position_ - minimum_) * units),
                             std::max(VoRound<int>(page_ * units), 1), VoNotify::kNo);
        scrollBar_->SetIncrease(VoTruncate<int>(kWheelStep * page_ * units));
        scrollBar_->SetEnabled(range - kLeastDifference > page_);
    }
    if (zoomIn_)
        zoomIn_->SetEnabled(minimalPage_ + kLeastDifference < page_);
    for (VoButton* button : {zoomOut_, zoomDefault_})
        if (button)
            button->SetEnabled(range - kLeastDifference > page_);
    NotifyChange(notify);
}

void VoZoomer::SetViewRange(double minimum, double maximum, double position, double page, VoNotify notify) {
    minimum_ = minimum;
    maximum_ = maximum;
    position_ = position;
    page_ = page;
    SetView(notify);
}

void VoZoomer::ZoomIn(VoNotify notify) {
    position_ += (1 - kZoomFactor) * page_ / 2;
    page_ *= kZoomFactor;
    SetView(notify);
}

void VoZoomer::ZoomOut(VoNotify notify) {
    page_ /= kZoomFactor;
    position_ -= (1 - kZoomFactor) * page_ / 2;
    SetView(notify);
}

void VoZoomer::ResetView(VoNotify notify) {
    page_ = maximum_ - minimum_;
    position_ = minimum_;
    SetView(notify);
}

void VoZoomer::Scroll(int notches) {
    notches < 0 ? scrollBar_->ScrollBack(VoNotify::kYes) : scrollBar_->ScrollForward(VoNotify::kYes);
}

void VoZoomer::OnScrollBarChanged() {
    position_ = minimum_ + scrollBar_->GetRange().position * (maximum_ - minimum_) / kLastUnit;
    SetView(VoNotify::kYes);
}

VoString VoZoomer::GetShownText() const {
    return VoFormat("{0;.4} {1;.4}", position_, position_ + page_);
}

void VoZoomer::LoadXmlAttributes(const VoXMLItem& element) {
    VoControl::LoadXmlAttributes(element);
    VoReadMembers(*this, element, Members::kAttributes);
    if (!scrollBar_)
        AddParts(element.GetInteger("vertical", 1) != 0 ? VoAxis::kVertical : VoAxis::kHorizontal,
                 kAllButtons);
    SetView(VoNotify::kNo);
}

bool VoZoomer::SaveState(VoXMLItem& state) const {
    VoControl::SaveState(state);
    VoWriteMembers(*this, state, Members::kState);
    return true;
}

void VoZoomer::LoadState(const VoXMLItem& state) {
    VoControl::LoadState(state);
    VoReadMembers(*this, state, Members::kState);
    SetView(VoNotify::kNo);
}

void VoZoomer::GetHelpText(VoXMLItem& hint) const {
    VoControl::GetHelpText(hint);
    VoFillHint(
        hint, "Zoomer provides simple way to zoom and move in an enlargable view. ",
        {"<control>Plus (+) button</control> provides zoom-in action.",
         "<control>Minus (-) button</control> provides zoom-out action.",
         "<control>Slash (//) button</control> provides zoom default action, which typically means full "
         "zoom-out."});
}
