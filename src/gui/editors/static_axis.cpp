/*
 * Paints the ticks and labels of an axis in a passive control that can't be reached with the tab
 * key. The shape of the control decides the direction of the axis at each painting. The shared
 * renderer then determines which marks are visible and where their labels are, and PaintContent
 * only adds the ticks and draws the labels.
 */
#include "gui/editors/static_axis.h"

#include "graphics/blend_mode.h"
#include "gui/content/content_layout.h"
#include "gui/editors/axis_renderer.h"

VoStaticAxis::VoStaticAxis(VoControl* parent, const VoString& name,
                           std::shared_ptr<const VoAxisRenderer> renderer, bool isMirrored)
    : VoControl(parent, name), renderer_(std::move(renderer)), isMirrored_(isMirrored) {
    SetControlType(VoControlType::kStatic);
    GetOptions().isTabStop = false;
    GetOptions().isPassive = true;
    SetMinimalClientSize({12, 12});
    SetFont(VoStdFont::kSmall);
    ApplyStyleSize();
}

void VoStaticAxis::PaintContent(VoDrawer& drawer) const {
    const int gap = ScaleWidth(10), tickLength = ScaleWidth(2);
    const VoRect area = GetOwnRect();
    if (!renderer_)
        return;
    // A square control counts as vertical.
    const VoAxis axis = area.GetWidth() <= area.GetHeight() ? VoAxis::kVertical : VoAxis::kHorizontal;
    // The ticks are at the top or the right edge. If the axis is mirrored, they are at the opposite edge.
    const bool isTickAtStart = (axis == VoAxis::kHorizontal) != isMirrored_;
    // The ticks extend across the axis. Both ends of a range belong to it, so a tick of length 2
    // at the start of 0 to 19 covers 0 to 1, and one at the end covers 18 to 19.
    const VoRange crossRange = VoGetComponent(area, VoGetOtherAxis(axis));
    const VoRange tickRange = isTickAtStart ? VoRange{crossRange.first, crossRange.first + tickLength - 1}
                                            : VoRange{crossRange.last - tickLength + 1, crossRange.last};
    const VoColor shapeColor = drawer.GetStyleValue(VoStdColor::kShape);
    for (const VoVisibleAxisMark& mark : renderer_->Layout(drawer, area, axis, gap)) {
        drawer.FillRectangle(VoMakeRect(axis, {mark.pixel, mark.pixel}, tickRange),
                             shapeColor.WithScaledAlpha(128), VoBlendMode::kAlphablend);
        VoContentDataRef label = mark.mark->label;
        // The ticks are at the right edge in this case, so the labels are aligned towards them.
        if (axis == VoAxis::kVertical && !isMirrored_)
            label.Edit().alignment = VoAlignment::kRightCenter;
        VoDrawContent(*label, drawer, mark.labelRect);
    }
}
