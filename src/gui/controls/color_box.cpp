#include "gui/controls/color_box.h"

VoColorBox::VoColorBox(VoControl* parent, const VoString& name) : VoControl(parent, name) {
    SetControlType(VoControlType::kNoBackground);
    Options().isTabStop = false;
    Options().isPassive = true;
    ApplyStyleSize();
}

void VoColorBox::SetColor(VoStdColor color, std::uint8_t opacity) {
    color_ = color;
    opacity_ = opacity;
    Repaint();
}

void VoColorBox::SetColor(VoColor color) {
    color_ = color;
    Repaint();
}

void VoColorBox::SetShape(int inset, int radius) {
    inset_ = inset;
    radius_ = radius;
    Repaint();
}

void VoColorBox::PaintContent(VoDrawer& drawer) const {
    const VoRect whole = GetOwnRect();
    const VoRect rectangle = {whole.left + inset_, whole.top + inset_, whole.right - inset_,
                              whole.bottom - inset_};
    VoColor color;
    if (const auto* own = std::get_if<VoColor>(&color_)) {
        color = *own;
    } else {
        color = drawer.GetStyleValue(std::get<VoStdColor>(color_));
        color = color.WithAlpha(VoScaleAlpha(color.alpha, opacity_));
    }
    if (radius_ > 0)
        drawer.FillRoundRect(rectangle, radius_, color, VoBlendMode::kAlphablend);
    else
        drawer.FillRectangle(rectangle, color, VoBlendMode::kAlphablend);
}
