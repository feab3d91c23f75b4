#include "gui/controls/color_box.h"

#include "graphics/blend_mode.h"

VoColor VoGetRimColor(const VoDrawer& drawer) {
    constexpr std::uint8_t kLight = 150;
    return VoMix(drawer.GetStyleValue(VoStdColor::kDark), drawer.GetStyleValue(VoStdColor::kShape), kLight)
        .WithAlpha(255);
}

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
    const auto fill = [&](int inset, int radius, VoColor color) {
        const VoRect rectangle = {whole.left + inset, whole.top + inset, whole.right - inset,
                                  whole.bottom - inset};
        if (radius > 0)
            drawer.FillRoundRect(rectangle, radius, color, VoBlendMode::kAlphablend);
        else
            drawer.FillRectangle(rectangle, color, VoBlendMode::kAlphablend);
    };
    int rim = 0;
    VoColor color;
    if (const auto* own = std::get_if<VoColor>(&color_)) {
        color = *own;
        rim = ScaleWidth(1);
        fill(inset_, radius_, VoGetRimColor(drawer));
    } else {
        color = drawer.GetStyleValue(std::get<VoStdColor>(color_)).Faded(opacity_);
    }
    fill(inset_ + rim, radius_ - rim, color);
}
