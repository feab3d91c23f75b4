#include "gui/controls/scroll_bar.h"

#include "gui/description/attribute_bindings.h"

#include <cmath>

struct VoScrollBar::Members {
    static constexpr VoAttributeBinding<VoScrollBar> kAttributes[] = {
        {"vertical",
         [](VoScrollBar& bar, const VoString& text) {
             bar.SetAxis(text.ToInteger64() != 0 ? VoAxis::kVertical : VoAxis::kHorizontal);
         }},
        {"vomin", &VoScrollBar::minimum_},
        {"vomax", &VoScrollBar::maximum_},
        {"pagesize", &VoScrollBar::pageSize_},
        {"increase", &VoScrollBar::step_},
        {"position", &VoScrollBar::position_},
    };
    static constexpr VoStateBinding<VoScrollBar> kState[] = {
        {"vomin", &VoScrollBar::minimum_},
        {"vomax", &VoScrollBar::maximum_},
        {"pos", &VoScrollBar::position_},
        {"pagesize", &VoScrollBar::pageSize_},
    };
};

VoScrollBar::VoScrollBar(VoControl* parent, const VoString& name, VoAxis axis, int minimum, int maximum,
                         int position, int pageSize, int step)
    : VoControl(parent, name), minimum_(minimum), maximum_(maximum), position_(0), pageSize_(pageSize),
      step_(step) {
    GetOptions().isTabStop = false;
    GetOptions().usesParentHelp = true;
    GetOptions().showsHover = true;
    GetLayoutHints().alignment = VoAlignment::kCenter;
    SetAxis(axis);
    position_ = ClampPosition(position);
}

VoAxis VoScrollBar::GetAxis() const {
    return GetControlType() == VoControlType::kHorizontalScrollBar ? VoAxis::kHorizontal : VoAxis::kVertical;
}

void VoScrollBar::SetAxis(VoAxis axis) {
    const VoGuiLock lock;
    SetControlType(axis == VoAxis::kHorizontal ? VoControlType::kHorizontalScrollBar
                                               : VoControlType::kVerticalScrollBar);
    GetLayoutHints().stretchFactor = VoMakePoint(axis, 100, 0);
    ApplyStyleSize();
}

int VoScrollBar::ClampPosition(std::int64_t position) const {
    // The last page ends at `maximum_`. Limit the result, because it could overflow an `int` if the page size
    // is 0.
    const std::int64_t maxPosition =
        std::min<std::int64_t>(std::int64_t{maximum_} - pageSize_ + 1, std::numeric_limits<int>::max());
    return static_cast<int>(std::max<std::int64_t>(std::min(position, maxPosition), minimum_));
}

void VoScrollBar::SetRange(int minimum, int maximum, int position, int pageSize, VoNotify notify) {
    const VoGuiLock lock;
    minimum_ = minimum;
    maximum_ = maximum;
    const std::int64_t count = std::int64_t{maximum} - minimum + 1;
    pageSize_ = static_cast<int>(std::max<std::int64_t>(std::min<std::int64_t>(count, pageSize), 0));
    position_ = ClampPosition(position);
    SetEnabled(std::int64_t{minimum} + pageSize_ <= maximum);
    Repaint();
    NotifyChange(notify);
}

void VoScrollBar::SetPosition(std::int64_t position, VoNotify notify) {
    const VoGuiLock lock;
    const int clampedPosition = ClampPosition(position);
    if (position_ == clampedPosition)
        return;
    position_ = clampedPosition;
    Repaint();
    NotifyChange(notify);
}

VoControlDisplayState VoScrollBar::GetDisplayState() const {
    const double count = std::max(static_cast<double>(maximum_) - minimum_ + 1, 1.0);
    const double first = static_cast<double>(position_) - minimum_;
    return {.markedStart = std::clamp(first / count, 0.0, 1.0),
            .markedEnd = std::clamp((first + pageSize_) / count, 0.0, 1.0)};
}

// Input

VoCursor VoScrollBar::GetCursor(VoPoint point) const {
    return GetStyle().GetScrollBarCursor(*this, point);
}

bool VoScrollBar::OnInputEvent(const VoInputEvent& event) {
    switch (event.kind) {
    case VoInputKind::kMouseMove:
        if (!event.IsHeld(kVoLeftButtonHeld))
            break;
        [[fallthrough]];
    case VoInputKind::kLeftPress:
    case VoInputKind::kLeftRelease:
        SetPosition(GetStyle().GetScrollBarPosition(*this, GetRange(), event), VoNotify::kYes);
        return true;
    case VoInputKind::kWheel:
        ScrollByWheel(event.wheelDelta);
        return true;
    case VoInputKind::kKeyDown:
        if (OnKeyDown(event.key))
            return true;
        break;
    default:
        break;
    }
    return VoControl::OnInputEvent(event);
}

/// Scrolls by the movement of the wheel. Turning the wheel away from the user scrolls up or, in a horizontal
/// scroll bar, to the right.
void VoScrollBar::ScrollByWheel(int delta) {
    const auto steps = static_cast<std::int64_t>(std::floor(static_cast<double>(step_) * delta / 120 + 0.5));
    SetPosition(GetAxis() == VoAxis::kHorizontal ? position_ + steps : position_ - steps, VoNotify::kYes);
}

bool VoScrollBar::OnKeyDown(std::uint32_t key) {
    switch (key) {
    case kVoKeyPageUp:
        PageBack(VoNotify::kYes);
        return true;
    case kVoKeyPageDown:
        PageForward(VoNotify::kYes);
        return true;
    case kVoKeyHome:
        ScrollToStart(VoNotify::kYes);
        return true;
    case kVoKeyEnd:
        ScrollToEnd(VoNotify::kYes);
        return true;
    case kVoKeyLeft:
    case kVoKeyDown:
        ScrollForward(VoNotify::kYes);
        return true;
    case kVoKeyRight:
    case kVoKeyUp:
        ScrollBack(VoNotify::kYes);
        return true;
    default:
        return false;
    }
}

// XML attributes and saved state

void VoScrollBar::LoadXmlAttributes(const VoXMLItem& element) {
    VoControl::LoadXmlAttributes(element);
    VoReadAttributes(*this, element, Members::kAttributes);
}

bool VoScrollBar::SaveState(VoXMLItem& state) const {
    VoControl::SaveState(state);
    VoWriteAttributes(*this, state, Members::kState);
    return true;
}

void VoScrollBar::LoadState(const VoXMLItem& state) {
    const VoGuiLock lock;
    VoControl::LoadState(state);
    VoReadAttributes(*this, state, Members::kState);
    SetRange(minimum_, maximum_, position_, pageSize_, VoNotify::kNo);
}
