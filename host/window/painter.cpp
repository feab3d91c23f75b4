#include "host/window/painter.h"

#include "graphics/drawer_to_bitmap.h"
#include "host/look/style_base.h"

namespace {

/// Whether something within a control hides all that the control itself shows in a part of the window.
bool IsHidden(const VoControl& control, const VoRect& part) {
    const auto* const style = dynamic_cast<const VoHostStyleBase*>(&control.GetStyle());
    return style && std::ranges::any_of(control.GetChildren(), [&](const auto& child) {
               const auto covers = [&](const VoRect& rectangle) {
                   return (rectangle + child->GetPositionInWindow()).Intersect(part) == part;
               };
               return child->IsVisible() && covers(child->GetVisibleRect()) &&
                      (covers(style->GetGround(*child)) || IsHidden(*child, part));
           });
}

void PaintControl(const VoControl& control, VoBitmap& picture, const VoRect& rectangle) {
    const VoRect clip = (control.GetVisibleRect() + control.GetPositionInWindow()).Intersect(rectangle);
    if (clip.IsEmpty())
        return;
    picture.SetClipRect(clip);
    const VoRect area = control.GetOwnRect() + control.GetPositionInWindow();
    VoDrawerToVoBitmap drawer(picture, area, control.GetStyle(), &control, control.GetVisualState(),
                              control.GetFontIndex());
    if (!IsHidden(control, clip)) {
        control.DrawByStyle(drawer);
        drawer.SetClipRect(clip - control.GetPositionInWindow());
        control.PaintContent(drawer);
    }
    // The first child is the one that takes the mouse, so it lies on top.
    const auto& children = control.GetChildren();
    for (auto child = children.rbegin(); child != children.rend(); ++child)
        if ((*child)->IsVisible())
            PaintControl(**child, picture, clip);
}

} // namespace

void VoPaintWindow(const VoControl& window, VoBitmap& picture, const VoRect& rectangle) {
    PaintControl(window, picture, rectangle.Intersect(picture.GetBounds()));
    picture.ResetClipRect();
}
