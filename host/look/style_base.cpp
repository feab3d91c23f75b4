#include "host/look/style_base.h"

#include "graphics/drawer_to_bitmap.h"

#include <algorithm>

namespace {

/// The control may end by it.
void Act(VoControl& control, const VoCaptionPart& part) {
    switch (part.action) {
    case VoCaptionPart::Action::kClick:
        return part.button->Click(control);
    case VoCaptionPart::Action::kHelp:
        return VoGetWindowsConfiguration()->ShowHelp(control);
    case VoCaptionPart::Action::kCollapse:
        return VoGrowOnScreen(control.GetWindow(), [&] { control.SetCollapsed(!control.IsCollapsed()); });
    case VoCaptionPart::Action::kMinimize:
        return VoGetDesktop().MinimizeWindow(control);
    case VoCaptionPart::Action::kMaximize:
        return VoToggleMaximized(control);
    case VoCaptionPart::Action::kClose:
        if (control.CanClose())
            control.Close();
    }
}

} // namespace

VoHostDesktop& VoGetDesktop() {
    return static_cast<VoHostDesktop&>(VoGetWindowManager());
}

void VoToggleMaximized(VoControl& window) {
    if (window.IsWindowMaximized())
        VoGetDesktop().UnmaximizeWindow(window);
    else
        window.Maximize();
}

void VoGrowOnScreen(VoControl& window, const std::function<void()>& grow) {
    const VoPoint old = VoGetDesktop().GetWindowRect(window).GetSize();
    grow();
    const VoPoint size = VoGetDesktop().GetWindowRect(window).GetSize();
    if (VoMax(old, size) != old)
        window.MoveOntoScreen();
}

VoDrawer& VoHostStyleBase::Drawers::AcquireDrawer(const VoControl& control) {
    return *new VoDrawerToVoBitmap(nothing_, style_, &control, control.GetVisualState(),
                                   control.GetFontIndex());
}

void VoHostStyleBase::Hover(VoControl* control, const VoCaptionPart& part) {
    if (hoveredControl_ == control && hovered_.rectangle == part.rectangle)
        return;
    if (hoveredControl_)
        hoveredControl_->RepaintRect(hovered_.rectangle);
    hoveredControl_ = control;
    hovered_ = part;
    if (control)
        control->RepaintRect(part.rectangle);
}

bool VoHostStyleBase::FilterEvent(VoControl& control, const VoInputEvent& event) {
    if (!event.IsMouse())
        return false;
    const bool isRelease = event.kind == VoInputKind::kRelease;
    if (isHeld_ && hoveredControl_) {
        // All of the mouse belongs to the held button, wherever it is.
        if (!isRelease)
            return event.kind != VoInputKind::kEnter && event.kind != VoInputKind::kLeave;
        VoControl& held = *hoveredControl_;
        const VoCaptionPart part = hovered_;
        isHeld_ = false;
        held.ReleaseMouseCapture();
        held.RepaintRect(part.rectangle);
        if (part.rectangle.Contains(control.MapPoint(event.point, held)))
            Act(held, part);
        return true;
    }
    isHeld_ = false;

    const std::vector<VoCaptionPart> parts = GetCaptionParts(control);
    const auto part = std::ranges::find_if(parts, [&](const VoCaptionPart& candidate) {
        return event.kind != VoInputKind::kLeave && candidate.rectangle.Contains(event.point);
    });
    if (part == parts.end()) {
        if (hoveredControl_ == &control)
            Hover(nullptr, {});
        return false;
    }
    Hover(&control, *part);
    if (event.kind != VoInputKind::kPress && event.kind != VoInputKind::kDoubleClick)
        return false;
    isHeld_ = true;
    control.SetMouseCapture();
    control.RepaintRect(part->rectangle);
    return true;
}

VoRect VoGetCaptionButtonRect(const VoControl& control, const VoCaptionButton& button) {
    if (auto* const style = dynamic_cast<VoHostStyleBase*>(&control.GetStyle()))
        for (const VoCaptionPart& part : style->GetCaptionParts(control))
            if (part.button == &button)
                return part.rectangle;
    return {};
}
