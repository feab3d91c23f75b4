#pragma once

#include "graphics/bitmap.h"
#include "gui/control/control.h"

/// Lets a colour be picked by mouse: one of its hue, saturation and value in a strip, the other two in a plane
/// beside it. Colours without a hue or a saturation of their own keep those that were chosen last.
class VoColorEditorField final : public VoControl {
public:
    /// What the strip shows.
    enum Mode { kHue, kSaturation, kValue };

    explicit VoColorEditorField(VoControl* parent, const VoString& name = {});

    VoHsv GetHsv() const { return hsv_; }
    void SetHsv(VoHsv hsv);
    /// Opaque.
    VoColor GetColor() const { return VoHsvToRgb(hsv_); }
    void SetColor(VoColor color);
    void SetMode(Mode mode);

    VoPoint ComputeMinimalSize() override;
    void PaintContent(VoDrawer& drawer) const override;
    bool OnInputEvent(const VoInputEvent& event) override;

private:
    /// What the axes of plane and strip stand for.
    struct Axes {
        std::uint8_t VoHsv::*x;
        std::uint8_t VoHsv::*y;
        std::uint8_t VoHsv::*strip;
    };
    const Axes& GetAxes() const;
    void Pick(VoPoint point);
    void RenderPlane();
    void RenderStrip();

    VoHsv hsv_{0, 128, 128};
    Mode mode_ = kHue;
    VoBitmap plane_;
    VoBitmap strip_;
};
