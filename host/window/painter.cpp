#include "host/window/painter.h"

#include "graphics/drawer_to_bitmap.h"

namespace {

void PaintControl(const VoControl& control, VoBitmap& bitmap, const VoRect& dirtyRect) {
    const VoRect clip = (control.GetVisibleRect() + control.GetPositionInWindow()).Intersect(dirtyRect);
    if (clip.IsEmpty())
        return;
    bitmap.SetClipRect(clip);
    const VoRect area = control.GetOwnRect() + control.GetPositionInWindow();
    VoDrawerToVoBitmap drawer(bitmap, area, control.GetStyle(), &control, control.GetVisualState(),
                              control.GetStdFont());
    control.DrawByStyle(drawer);
    drawer.SetClipRect(clip - control.GetPositionInWindow());
    control.PaintContent(drawer);
    // Paints the children in reverse order, so that the first child is on top. Where children overlap, the
    // first child also gets the mouse input.
    const auto& children = control.GetChildren();
    for (auto child = children.rbegin(); child != children.rend(); ++child)
        if ((*child)->IsVisible())
            PaintControl(**child, bitmap, clip);
}

} // namespace

void VoPaintWindow(const VoControl& window, VoBitmap& bitmap, const VoRect& dirtyRect) {
    PaintControl(window, bitmap, dirtyRect.Intersect(bitmap.GetBounds()));
    bitmap.ResetClipRect();
}
