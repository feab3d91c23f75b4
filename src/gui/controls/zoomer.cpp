/*
 * Keeps the visible part of a range, `position_` and `pageSize_`, in step with an integer scroll
 * bar and the zoom buttons. Zooming, scrolling and loading first change these variables and then
 * call `SetView`, which clamps them, updates the child controls and notifies. Movements of the
 * scroll bar come back through `OnScrollBarChanged`. The short constructor creates no child
 * controls, so most code here tests the pointers to them.
 */
#include "gui/controls/zoomer.h"

#include "core/rounding.h"
#include "core/text/formatter.h"
#include "graphics/icons.h"
#include "gui/controls/button.h"
#include "gui/controls/scroll_bar.h"
#include "gui/description/attribute_bindings.h"
#include "gui/layout/stack.h"

namespace {

/// The maximum of the scroll bar, whose positions are integers. It is large, so that the range of the zoomer
/// is divided into fine steps.
constexpr int kScrollBarMaximum = (1 << 30) - 1;
// Zooming in multiplies the page size by this and zooming out divides by it, so the two undo each
// other unless `SetView` has to clamp.
constexpr double kZoomFactor = 0.5;
/// The fraction of a page that an arrow key or one notch of the wheel scrolls.
constexpr double kScrollStepInPages = 0.15;
// Is lost in rounding when added to or subtracted from a value such as 1. For such ranges, the
// tests in `SetView` are plain strict comparisons.
constexpr double kMinDifference = 2.3e-308;

} // namespace

// A nested struct may access the private variables of the zoomer. Defining it here keeps the
// binding templates out of the header.
struct VoZoomer::Members {
    static constexpr VoAttributeBinding<VoZoomer> kAttributes[] = {
        {"vomin", &VoZoomer::minimum_},
        {"vomax", &VoZoomer::maximum_},
        {"minpagesize", &VoZoomer::minimalPageSize_},
        {"pagesize", &VoZoomer::pageSize_},
        {"position", &VoZoomer::position_},
    };
    // The minimal page size isn't saved, so it still comes from the description or the
    // constructor. The position is called "pos" here but "position" in a description, so the
    // tables can't replace each other.
    static constexpr VoStateBinding<VoZoomer> kState[] = {
        {"vomin", &VoZoomer::minimum_},
        {"vomax", &VoZoomer::maximum_},
        {"pos", &VoZoomer::position_},
        {"pagesize", &VoZoomer::pageSize_},
    };
};

VoZoomer::VoZoomer(VoControl* parent, const VoString& name) : VoControl(parent, name) {
    SetControlType(VoControlType::kEmpty);
    GetOptions().isTabStop = false;
    ApplyStyleSize();
}

VoZoomer::VoZoomer(VoControl* parent, const VoString& name, VoAxis axis, double minimum, double maximum,
                   unsigned buttons, double minimalPageSize)
    : VoZoomer(parent, name) {
    // Must be set before `SetViewRange`, which clamps the page size to it.
    minimalPageSize_ = minimalPageSize;
    CreateChildren(axis, buttons);
    SetViewRange(minimum, maximum, minimum, maximum - minimum, VoNotify::kNo);
}

// The pointer to a button stays null if its bit is missing in `buttons`. For example, 5 creates
// the buttons for zooming in and for the default view, but not the one for zooming out.
void VoZoomer::CreateChildren(VoAxis axis, unsigned buttons) {
    scrollBar_ = &Add<VoScrollBar>("ScrollBar", axis);
    scrollBar_->GetChangeEvent().Connect(*this, [this] { OnScrollBarChanged(); });
    SetClientControl(scrollBar_);
    if ((buttons & kZoomDefault) != 0)
        zoomDefaultButton_ = AddButton(axis, "ZoomDefault", VoStdIcon::kZoomDefault, &VoZoomer::ResetView);
    if ((buttons & kZoomOut) != 0)
        zoomOutButton_ = AddButton(axis, "ZoomOut", VoStdIcon::kZoomOut, &VoZoomer::ZoomOut);
    if ((buttons & kZoomIn) != 0)
        zoomInButton_ = AddButton(axis, "ZoomIn", VoStdIcon::kZoomIn, &VoZoomer::ZoomIn);
}

// Places the button at the end of the scroll bar's axis: at the right of a horizontal zoomer, at
// the bottom of a vertical one. A click calls `onClick` with notification.
VoButton* VoZoomer::AddButton(VoAxis axis, const VoString& name, VoStdIcon icon,
                              void (VoZoomer::*onClick)(VoNotify)) {
    VoButton& button = Add<VoButton>(name, icon);
    button.SetControlType(VoControlType::kNoBackground);
    button.GetOptions().usesParentHelp = true;
    button.GetOptions().isTabStop = false;
    button.GetLayoutHints().alignment = VoAlignment::kCenter;
    button.GetClickEvent().Connect(*this, [this, onClick] { (this->*onClick)(VoNotify::kYes); });
    const VoSide side = axis == VoAxis::kHorizontal ? VoSide::kRight : VoSide::kBottom;
    AddLayout<VoLayoutSide>(side).Place(button);
    return &button;
}

void VoZoomer::SetView(VoNotify notify) {
    const VoGuiLock lock;
    const double range = maximum_ - minimum_;
    // The page size is clamped first, because the largest position depends on it. With a range
    // from 0 to 10, position 4 and page size 20 become 0 and 10. If the minimal page size exceeds
    // the range, the outer `std::max` still keeps the position at the minimum.
    pageSize_ = std::max(std::min(range, pageSize_), minimalPageSize_);
    position_ = std::max(std::min(position_, maximum_ - pageSize_), minimum_);
    if (scrollBar_) {
        // The number of scroll bar steps per unit of the range. An almost empty range counts as 1,
        // which avoids a division by zero. With a range from 0 to 10, position 2.5 becomes
        // 268435455, a quarter of the maximum, truncated.
        const double units = (std::abs(range) >= kVoNegligible ? 1 / range : 1) * kScrollBarMaximum;
        // Doesn't notify, because `OnScrollBarChanged` would call `SetView` again and replace the
        // exact position with one rounded to steps of the scroll bar.
        scrollBar_->SetRange(0, kScrollBarMaximum, VoTruncate<int>((position_ - minimum_) * units),
                             std::max(VoRound<int>(pageSize_ * units), 1), VoNotify::kNo);
        scrollBar_->SetStep(VoTruncate<int>(kScrollStepInPages * pageSize_ * units));
        scrollBar_->SetEnabled(range - kMinDifference > pageSize_);
    }
    if (zoomInButton_)
        zoomInButton_->SetEnabled(minimalPageSize_ + kMinDifference < pageSize_);
    for (VoButton* button : {zoomOutButton_, zoomDefaultButton_})
        if (button)
            button->SetEnabled(range - kMinDifference > pageSize_);
    NotifyChange(notify);
}

void VoZoomer::SetViewRange(double minimum, double maximum, double position, double pageSize,
                            VoNotify notify) {
    minimum_ = minimum;
    maximum_ = maximum;
    position_ = position;
    pageSize_ = pageSize;
    SetView(notify);
}

// Moves the start by a quarter of the old page size, so this must happen before the size changes.
// Position 2 and page size 4 become 3 and 2, and the center stays at 4.
void VoZoomer::ZoomIn(VoNotify notify) {
    position_ += (1 - kZoomFactor) * pageSize_ / 2;
    pageSize_ *= kZoomFactor;
    SetView(notify);
}

// Here the size changes first, because the shift is a quarter of the new page size: position 3 and
// page size 2 become 2 and 4. Near an end of the range, `SetView` shifts the page, and the center
// moves.
void VoZoomer::ZoomOut(VoNotify notify) {
    pageSize_ /= kZoomFactor;
    position_ -= (1 - kZoomFactor) * pageSize_ / 2;
    SetView(notify);
}

void VoZoomer::ResetView(VoNotify notify) {
    pageSize_ = maximum_ - minimum_;
    position_ = minimum_;
    SetView(notify);
}

// Needs the scroll bar, so the child controls must have been created. The new position arrives
// through `OnScrollBarChanged`.
void VoZoomer::ScrollByStep(int direction) {
    direction < 0 ? scrollBar_->ScrollBack(VoNotify::kYes) : scrollBar_->ScrollForward(VoNotify::kYes);
}

// Reverses the conversion in `SetView`. The multiplication is done in `double`, so large scroll
// bar positions can't overflow an `int`.
void VoZoomer::OnScrollBarChanged() {
    position_ = minimum_ + scrollBar_->GetRange().position * (maximum_ - minimum_) / kScrollBarMaximum;
    SetView(VoNotify::kYes);
}

VoString VoZoomer::GetDisplayText() const {
    return VoFormat("{0;.4} {1;.4}", position_, position_ + pageSize_);
}

void VoZoomer::LoadXmlAttributes(const VoXMLItem& element) {
    VoControl::LoadXmlAttributes(element);
    VoReadAttributes(*this, element, Members::kAttributes);
    // Creates the child controls once, even if attributes are loaded again or the long constructor
    // has already created them.
    if (!scrollBar_)
        CreateChildren(element.GetInteger("vertical", 1) != 0 ? VoAxis::kVertical : VoAxis::kHorizontal,
                       kAllButtons);
    SetView(VoNotify::kNo);
}

bool VoZoomer::SaveState(VoXMLItem& state) const {
    VoControl::SaveState(state);
    VoWriteAttributes(*this, state, Members::kState);
    return true;
}

void VoZoomer::LoadState(const VoXMLItem& state) {
    VoControl::LoadState(state);
    VoReadAttributes(*this, state, Members::kState);
    // The loaded values replace the range and the page unchecked, so they are clamped here to the
    // current minimal page size.
    SetView(VoNotify::kNo);
}

void VoZoomer::GetHelpText(VoXMLItem& hint) const {
    VoControl::GetHelpText(hint);
    VoFillHelpText(
        hint, "Zoomer provides simple way to zoom and move the view.",
        {"<control>Plus (+) button</control> provides zoom-in action.",
         "<control>Minus (-) button</control> provides zoom-out action.",
         "<control>Slash (//) button</control> provides zoom default action, which typically means full "
         "zoom-out."});
}
