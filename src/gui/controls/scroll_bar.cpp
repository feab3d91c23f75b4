#include "gui/controls/scroll_bar.h"

#include "gui/description/members.h"

#include <cmath>

struct VoScrollBar::Members {
    static constexpr VoMember<VoScrollBar> kAttributes[] = {
        {"vertical",
         [](VoScrollBar& bar, const VoString& text) {
             bar.SetAxis(text.ToInteger64() != 0 ? VoAxis::kVertical : VoAxis::kHorizontal);
         }},
        {"vomin", &VoScrollBar::minimum_},
        {"vomax", &VoScrollBar::maximum_},
        {"pagesize", &VoScrollBar::page_},
        {"increase", &VoScrollBar::increase_},
        {"position", &VoScrollBar::position_},
    };
    static constexpr VoStateMember<VoScrollBar> kState[] = {
        {"vomin", &VoScrollBar::minimum_},
        {"vomax", &VoScrollBar::maximum_},
        {"pos", &VoScrollBar::position_},
        {"pagesize", &VoScrollBar::page_},
    };
};

VoScrollBar::VoScrollBar(VoControl* parent, const VoString& name, VoAxis axis, int minimum, int maximum,
                         int position, int page, int increase)
    : VoControl(parent, name), minimum_(minimum), maximum_(maximum), position_(0), page_(page),
      increase_(increase) {
    Options().isTabStop = false;
    Options().useParentHelp = true;
    Options().showsHover = true;
    Hints().alignment = VoAlignment::kCenter;
    SetAxis(axis);
    position_ = LimitPosition(position);
}

VoAxis VoScrollBar::GetAxis() const {
    return GetControlType() == VoControlType::kHorizontalScrollBar ? VoAxis::kHorizontal : VoAxis::kVertical;
}

void VoScrollBar::SetAxis(VoAxis axis) {
    const VoGuiLock lock;
    SetControlType(axis == VoAxis::kHorizontal ? VoControlType::kHorizontalScrollBar
                                               : VoControlType::kVerticalScrollBar);
    Hints().ratio = VoMakePoint(axis, 100, 0);
    ApplyStyleSize();
}

int VoScrollBar::LimitPosition(std::int64_t position) const {
    // An empty page fits in behind the end.
    const std::int64_t last =
        std::min<std::int64_t>(std::int64_t{maximum_} - page_ + 1, std::numeric_limits<int>::max());
    return static_cast<int>(std::max<std::int64_t>(std::min(position, last), minimum_));
}

void VoScrollBar::SetRange(int minimum, int maximum, int position, int page, VoNotify notify) {
    const VoGuiLock lock;
    minimum_ = minimum;
    maximum_ = maximum;
    const std::int64_t count = std::int64_t{maximum} - minimum + 1;
    page_ = static_cast<int>(std::max<std::int64_t>(std::min<std::int64_t>(count, page), 0));
    position_ = LimitPosition(position);
    SetEnabled(std::int64_t{minimum} + page_ <= maximum);
    Repaint();
    NotifyChange(notify);
}

void VoScrollBar::SetPosition(std::int64_t position, VoNotify notify) {
    const VoGuiLock lock;
    const int limited = LimitPosition(position);
    if (position_ == limited)
        return;
    position_ = limited;
    Repaint();
    NotifyChange(notify);
}

VoControlFace VoScrollBar::GetFace() const {
    const double count = std::max(static_cast<double>(maximum_) - minimum_ + 1, 1.0);
    const double first = static_cast<double>(position_) - minimum_;
    return {.first = std::clamp(first / count, 0.0, 1.0),
            .last = std::clamp((first + page_) / count, 0.0, 1.0)};
}

// Input

VoCursor VoScrollBar::GetCursor(VoPoint point) const {
    return GetStyle().GetScrollBarCursor(*this, point);
}

bool VoScrollBar::OnInputEvent(const VoInputEvent& event) {
    switch (event.kind) {
    case VoInputKind::kMove:
        if (!event.IsHeld(kVoLeftButtonHeld))
            break;
        [[fallthrough]];
    case VoInputKind::kPress:
    case VoInputKind::kRelease:
        SetPosition(GetStyle().GetScrollBarPosition(*this, GetRange(), event), VoNotify::kYes);
        return true;
    case VoInputKind::kWheel:
        TurnWheel(event.wheel);
        return true;
    case VoInputKind::kKeyDown:
        if (PressKey(event.key))
            return true;
        break;
    default:
        break;
    }
    return VoControl::OnInputEvent(event);
}

/// Away from the user is up, but to the right.
void VoScrollBar::TurnWheel(int delta) {
    const auto steps =
        static_cast<std::int64_t>(std::floor(static_cast<double>(increase_) * delta / 120 + 0.5));
    SetPosition(GetAxis() == VoAxis::kHorizontal ? position_ + steps : position_ - steps, VoNotify::kYes);
}

bool VoScrollBar::PressKey(std::uint32_t key) {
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

// Descriptions and saved states

void VoScrollBar::LoadXmlAttributes(const VoXMLItem& element) {
    VoControl::LoadXmlAttributes(element);
    VoReadMembers(*this, element, Members::kAttributes);
}

bool VoScrollBar::SaveState(VoXMLItem& state) const {
    VoControl::SaveState(state);
    VoWriteMembers(*this, state, Members::kState);
    return true;
}

void VoScrollBar::LoadState(const VoXMLItem& state) {
    const VoGuiLock lock;
    VoControl::LoadState(state);
    VoReadMembers(*this, state, Members::kState);
    SetRange(minimum_, maximum_, position_, page_, VoNotify::kNo);
}
