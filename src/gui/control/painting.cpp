/*
 * Connects controls to the style that draws them and to the repainting of their window. Style and
 * background are stored once in the data of the window, so a change made through any control
 * affects the whole window. Repaint requests are clipped, converted to window coordinates and
 * passed to the window manager.
 */
#include "graphics/bitmap.h"
#include "graphics/blend_mode.h"
#include "gui/control/window_data.h"

VoStyle& VoControl::GetStyle() const {
    VoStyle* const windowStyle = window_->windowData_->style;
    return windowStyle ? *windowStyle : *VoGetWindowsConfiguration()->GetDefaultStyle();
}

const VoFont& VoControl::GetFont() const {
    return GetStyle().GetFont(font_, this, GetVisualState());
}

// Combines independent flags: an enabled control with the focus gets `kVoStateEnabled |
// kVoStateFocused`.
std::uint8_t VoControl::GetVisualState() const {
    std::uint8_t state = 0;
    if (IsEnabledInTree())
        state |= kVoStateEnabled;
    if (HasFocus())
        state |= kVoStateFocused;
    if (isHovered_ && options_.showsHover)
        state |= kVoStateHovered;
    if (IsPressed(VoClick::kLeft) && !options_.isPassive)
        state |= kVoStatePressed;
    return state;
}

VoColor VoControl::GetStyleValue(VoStdColor color) const {
    return GetStyle().GetValue(color, this, GetVisualState());
}

void VoControl::DrawByStyle(VoDrawer& drawer) const {
    // A background bitmap replaces the drawing by the style, and null brings the style back.
    const VoBitmap* const background = windowData_ ? windowData_->background.get() : nullptr;
    if (background)
        drawer.DrawBitmap(background->GetBounds(), *background, {}, 255, VoBlendMode::kCopy);
    else
        GetStyle().DrawControl(*this, drawer);
}

void VoControl::RepaintRect(const VoRect& rectangle) {
    if (!AreUpdatesEnabled() || !IsShowing())
        return;
    const VoGuiLock lock;
    // Clipping happens in control coordinates, before the shift. With a visible x range of 0 to
    // 100 and a position of 30 in the window, a request for 90 to 120 becomes 90 to 100, then 120
    // to 130.
    VoRect visible = rectangle.Intersect(visibleRect_);
    if (!visible.IsEmpty() && GetStyle().GetControlState(*this).ClipToVisibleArea(*this, visible))
        VoGetWindowManager().InvalidateRect(*window_, visible + positionInWindow_);
}

void VoControl::RepaintNow() {
    if (!AreUpdatesEnabled())
        return;
    const VoGuiLock lock;
    Repaint();
    VoGetWindowManager().UpdateNow(*window_);
}

void VoControl::SetStyle(VoStyle* style) {
    const VoGuiLock lock;
    WindowData& windowData = *window_->windowData_;
    if (windowData.style == style)
        return;
    // Must precede the assignment, because `ReleaseStyleState` finds the old style through
    // `GetStyle`.
    window_->ReleaseStyleState();
    windowData.style = style;
    ResetStyleSizes();
}

void VoControl::ResetStyleSizes() {
    window_->windowData_->hasStyleSizes = false;
    window_->UpdateLayout();
}

void VoControl::UseStyleOf(const VoControl& other) {
    // If the other window has no style of its own, this passes null, and this window uses the
    // default style too.
    SetStyle(other.window_->windowData_->style);
}

void VoControl::ReleaseStyleState() {
    // A control without the flag ends the walk here, so its children aren't visited either.
    if (!hasStyleState_)
        return;
    hasStyleState_ = false;
    VoStyle& style = GetStyle();
    style.GetControlState(*this).Release(*this);
    style.ReleaseControl(*this);
    for (const auto& child : children_)
        child->ReleaseStyleState();
}

void VoControl::SetBackground(std::shared_ptr<const VoBitmap> background) {
    window_->windowData_->background = std::move(background);
    window_->Repaint();
}
