#include "graphics/bitmap.h"
#include "graphics/blend_mode.h"
#include "gui/control/window_part.h"

VoStyle& VoControl::GetStyle() const {
    VoStyle* const own = window_->windowPart_->style;
    return own ? *own : *VoGetWindowsConfiguration()->GetDefaultStyle();
}

const VoFont& VoControl::GetFont() const {
    return GetStyle().GetFont(font_, this, GetVisualState());
}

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
    const VoBitmap* const background = windowPart_ ? windowPart_->background.get() : nullptr;
    if (background)
        drawer.DrawBitmap(background->GetBounds(), *background, {}, 255, VoBlendMode::kCopy);
    else
        GetStyle().DrawControl(*this, drawer);
}

void VoControl::RepaintRect(const VoRect& rectangle) {
    if (!IsLive() || !IsShowing())
        return;
    const VoGuiLock lock;
    VoRect visible = rectangle.Intersect(visibleRect_);
    if (!visible.IsEmpty() && GetStyle().GetControlState(*this).ClipToVisibleArea(*this, visible))
        VoGetWindowManager().InvalidateRect(*window_, visible + positionInWindow_);
}

void VoControl::RepaintNow() {
    if (!IsLive())
        return;
    const VoGuiLock lock;
    Repaint();
    VoGetWindowManager().UpdateNow(*window_);
}

void VoControl::SetStyle(VoStyle* style) {
    const VoGuiLock lock;
    WindowPart& window = *window_->windowPart_;
    if (window.style == style)
        return;
    window_->ReleaseStyle();
    window.style = style;
    ResetStyleSizes();
}

void VoControl::ResetStyleSizes() {
    window_->windowPart_->hasStyleSizes = false;
    window_->UpdateLayout();
}

void VoControl::UseStyleOf(const VoControl& other) {
    SetStyle(other.window_->windowPart_->style);
}

void VoControl::ReleaseStyle() {
    if (!isLaidOut_)
        return;
    isLaidOut_ = false;
    VoStyle& style = GetStyle();
    style.GetControlState(*this).Release(*this);
    style.ReleaseControl(*this);
    for (const auto& child : children_)
        child->ReleaseStyle();
}

void VoControl::SetBackground(std::shared_ptr<const VoBitmap> background) {
    window_->windowPart_->background = std::move(background);
    window_->Repaint();
}
