#include "gui/controls/color_box.h"

#include "graphics/blend_mode.h"

VoColor VoGetOutlineColor(const VoDrawer& drawer) {
    constexpr std::uint8_t kShapeWeight = 150;
    return VoMix(drawer.GetStyleValue(VoStdColor::kDark), drawer.GetStyleValue(VoStdColor::kShape),
                 kShapeWeight)
        .WithAlpha(255);
}

VoColorBox::VoColorBox(VoControl* parent, const VoString& name) : VoControl(parent, name) {
    SetControlType(VoControlType::kNoBackground);
    GetOptions().isTabStop = false;
    GetOptions().isPassive = true;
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

void VoColorBox::SetInsetAndCornerRadius(int inset, int cornerRadius) {
    inset_ = inset;
    cornerRadius_ = cornerRadius;
    Repaint();
}

void VoColorBox::PaintContent(VoDrawer& drawer) const {
    const VoRect ownRect = GetOwnRect();
    const auto fill = [&](int inset, int cornerRadius, VoColor color) {
        const VoRect rectangle = {ownRect.left + inset, ownRect.top + inset, ownRect.right - inset,
                                  ownRect.bottom - inset};
        if (cornerRadius > 0)
            drawer.FillRoundRect(rectangle, cornerRadius, color, VoBlendMode::kAlphablend);
        else
            drawer.FillRectangle(rectangle, color, VoBlendMode::kAlphablend);
    };
    int outlineWidth = 0;
    VoColor color;
    if (const auto* fixedColor = std::get_if<VoColor>(&color_)) {
        color = *fixedColor;
        outlineWidth = ScaleWidth(1);
        fill(inset_, cornerRadius_, VoGetOutlineColor(drawer));
    } else {
        color = drawer.GetStyleValue(std::get<VoStdColor>(color_)).WithScaledAlpha(opacity_);
    }
    fill(inset_ + outlineWidth, cornerRadius_ - outlineWidth, color);
}
