#pragma once

#include "gui/control/control.h"

#include <variant>

/// Returns the color of the thin outline that makes dark colors visible on dark backgrounds.
VoColor VoGetOutlineColor(const VoDrawer& drawer);

/// A rectangle that is filled with a plain color. The corners can be rounded.
class VoColorBox final : public VoControl {
public:
    explicit VoColorBox(VoControl* parent, const VoString& name = {});

    /// Sets one of the style's colors with an opacity, or a fixed color.
    void SetColor(VoStdColor color, std::uint8_t opacity = 255);
    void SetColor(VoColor color);
    /// Sets the free space on each side and the radius of the corners, both in pixels.
    void SetInsetAndCornerRadius(int inset, int cornerRadius);

    VoPoint ComputeMinimalSize() override { return {1, 1}; }
    void PaintContent(VoDrawer& drawer) const override;

private:
    std::variant<VoStdColor, VoColor> color_ = VoStdColor::kShape;
    std::uint8_t opacity_ = 255;
    int inset_ = 0;
    int cornerRadius_ = 0;
};
