#pragma once

#include "gui/control/control.h"

#include <variant>

/// The thin edge by which dark colours are seen on dark grounds.
VoColor VoGetRimColor(const VoDrawer& drawer);

/// A rectangle filled with a colour, perhaps with round corners.
class VoColorBox final : public VoControl {
public:
    explicit VoColorBox(VoControl* parent, const VoString& name = {});

    /// One of the style's colours under an opacity, or a colour of its own.
    void SetColor(VoStdColor color, std::uint8_t opacity = 255);
    void SetColor(VoColor color);
    /// Pixels left free on each side, and the radius of the corners.
    void SetShape(int inset, int radius);

    VoPoint ComputeMinimalSize() override { return {1, 1}; }
    void PaintContent(VoDrawer& drawer) const override;

private:
    std::variant<VoStdColor, VoColor> color_ = VoStdColor::kShape;
    std::uint8_t opacity_ = 255;
    int inset_ = 0;
    int radius_ = 0;
};
