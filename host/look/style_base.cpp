/*
 * Lets the user click the parts of a window caption with the mouse, and provides a few window
 * functions that these clicks need. `FilterEvent` looks up the part under the mouse, a press
 * captures the mouse, and the release runs `PerformAction` if it is still on that part. The
 * hovered part and the pressed flag belong to the style, so one part at a time can be hovered
 * among all controls that share it.
 */
#include "host/look/style_base.h"

#include "graphics/drawer_to_bitmap.h"

#include <algorithm>

namespace {

/// Performs the action of a caption part. This may destroy the control.
void PerformAction(VoControl& control, const VoCaptionPart& part) {
    switch (part.action) {
    case VoCaptionPart::Action::kClickButton:
        return part.button->Click(control);
    case VoCaptionPart::Action::kHelp:
        return VoGetWindowsConfiguration()->ShowHelp(control);
    case VoCaptionPart::Action::kCollapse:
        // Expanding makes the window larger, which can push its edge off the screen.
        return VoResizeAndKeepOnScreen(control.GetWindow(),
                                       [&] { control.SetCollapsed(!control.IsCollapsed()); });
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

void VoResizeAndKeepOnScreen(VoControl& window, const std::function<void()>& resize) {
    const VoPoint oldSize = VoGetDesktop().GetWindowRect(window).GetSize();
    resize();
    const VoPoint newSize = VoGetDesktop().GetWindowRect(window).GetSize();
    // A window that has kept its size or shrunk stays where it is.
    if (VoMax(oldSize, newSize) != oldSize)
        window.MoveOntoScreen();
}

VoDrawer& VoHostStyleBase::MeasuringDrawers::AcquireDrawer(const VoControl& control) {
    // The drawer is allocated for each call and lives until `ReleaseDrawer` deletes it, so every
    // call needs a matching release.
    return *new VoDrawerToVoBitmap(emptyBitmap_, style_, &control, control.GetVisualState(),
                                   control.GetStdFont());
}

void VoHostStyleBase::SetHoveredPart(VoControl* control, const VoCaptionPart& part) {
    // The rectangle identifies a part, because `GetCaptionParts` builds a new list for each event.
    // Without this check, each mouse move within a part would repaint it.
    if (hoveredControl_ == control && hoveredPart_.rectangle == part.rectangle)
        return;
    // Must come before the members are overwritten, because they still tell which area loses its
    // highlight.
    if (hoveredControl_)
        hoveredControl_->RepaintRect(hoveredPart_.rectangle);
    hoveredControl_ = control;
    hoveredPart_ = part;
    if (control)
        control->RepaintRect(part.rectangle);
}

bool VoHostStyleBase::FilterEvent(VoControl& control, const VoInputEvent& event) {
    if (!event.IsMouseEvent())
        return false;
    const bool isRelease = event.kind == VoInputKind::kLeftRelease;
    if (isPressed_ && hoveredControl_) {
        // While a part is pressed, the control gets no mouse events, except when the mouse enters or leaves
        // the control.
        if (!isRelease)
            return event.kind != VoInputKind::kMouseEnter && event.kind != VoInputKind::kMouseLeave;
        // The part is copied and the press is ended before the action runs, because the action may
        // destroy the control. Nothing may use the control afterwards.
        VoControl& pressedControl = *hoveredControl_;
        const VoCaptionPart part = hoveredPart_;
        isPressed_ = false;
        pressedControl.ReleaseMouseCapture();
        pressedControl.RepaintRect(part.rectangle);
        // The release can arrive at another control, so its point is converted first. Releasing
        // the button outside the part cancels the click.
        if (part.rectangle.Contains(control.MapPointTo(event.point, pressedControl)))
            PerformAction(pressedControl, part);
        return true;
    }
    isPressed_ = false;

    const std::vector<VoCaptionPart> parts = GetCaptionParts(control);
    // When the mouse leaves, no part matches, whatever the point is, so the hover ends below.
    const auto part = std::ranges::find_if(parts, [&](const VoCaptionPart& candidate) {
        return event.kind != VoInputKind::kMouseLeave && candidate.rectangle.Contains(event.point);
    });
    if (part == parts.end()) {
        // A part that is hovered in another control keeps its state.
        if (hoveredControl_ == &control)
            SetHoveredPart(nullptr, {});
        return false;
    }
    SetHoveredPart(&control, *part);
    // Moves over a part still reach the control. A double click counts as a press, so that two
    // quick clicks act twice.
    if (event.kind != VoInputKind::kLeftPress && event.kind != VoInputKind::kLeftDoubleClick)
        return false;
    isPressed_ = true;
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
