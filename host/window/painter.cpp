#include "host/window/painter.h"

#include "graphics/drawer_to_bitmap.h"

namespace {

void PaintControl(const VoControl& control, VoBitmap& picture, const VoRect& rectangle) {
    const VoRect clip = (control.GetVisibleRect() + control.GetPositionInWindow()).Intersect(rectangle);
    if (clip.IsEmpty())
        return;
    picture.SetClipRect(clip);
    const VoRect area = control.GetOwnRect() + control.GetPositionInWindow();
    VoDrawerToVoBitmap drawer(picture, area, control.GetStyle(), &control, control.GetVisualState(),
                              control.GetFontIndex());
    control.DrawByStyle(drawer);
    drawer.SetClipRect(clip - control.GetPositionInWindow());
    control.PaintContent(drawer);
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
