#include "gui/editors/static_axis.h"

#include "graphics/blend_mode.h"
#include "gui/content/content_layout.h"
#include "gui/editors/axis_renderer.h"

VoStaticAxis::VoStaticAxis(VoControl* parent, const VoString& name,
                           std::shared_ptr<const VoAxisRenderer> renderer, bool isFarSide)
    : VoControl(parent, name), renderer_(std::move(renderer)), isFarSide_(isFarSide) {
    SetControlType(VoControlType::kStatic);
    Options().isTabStop = false;
    Options().isPassive = true;
    SetMinimalClientSize({12, 12});
    SetFont(VoStdFont::kSmall);
    ApplyStyleSize();
}

void VoStaticAxis::PaintContent(VoDrawer& drawer) const {
    const int gap = ScaleWidth(10), length = ScaleWidth(2);
    const VoRect area = GetOwnRect();
    if (!renderer_)
        return;
    const VoAxis axis = area.GetWidth() <= area.GetHeight() ? VoAxis::kVertical : VoAxis::kHorizontal;
    // Ticks hang from the top or stand at the right, unless they are on the far side.
    const bool isFirst = (axis == VoAxis::kHorizontal) != isFarSide_;
    const VoRange across = VoAlong(area, VoAcross(axis));
    const VoRange tick = isFirst ? VoRange{across.first, across.first + length - 1}
                                 : VoRange{across.last - length + 1, across.last};
    const VoColor shape = drawer.GetStyleValue(VoStdColor::kShape);
    for (const VoPlacedAxisMark& mark : renderer_->Layout(drawer, area, axis, gap)) {
        drawer.FillRectangle(VoMakeRect(axis, {mark.pixel, mark.pixel}, tick), shape.Faded(128),
                             VoBlendMode::kAlphablend);
        VoContentDataRef label = mark.mark->label;
        if (axis == VoAxis::kVertical && !isFarSide_)
            label.Edit().alignment = VoAlignment::kRightCenter;
        VoDrawContent(*label, drawer, mark.label);
    }
}
