#pragma once

#include "graphics/bitmap.h"
#include "gui/control/control.h"

/// A field from which the user picks a color by mouse. A strip shows one of hue, saturation and value, and a
/// plane shows the other two. Gray has no hue, and black has neither hue nor saturation. The field keeps the
/// previous values of such missing components.
class VoColorEditorField final : public VoControl {
public:
    /// The component that the strip shows. The plane shows the two other components.
    enum StripComponent { kHue, kSaturation, kValue };

    explicit VoColorEditorField(VoControl* parent, const VoString& name = {});

    VoHsv GetHsv() const { return hsv_; }
    void SetHsv(VoHsv hsv);
    /// Returns the picked color, which is always opaque.
    VoColor GetColor() const { return VoHsvToRgb(hsv_); }
    void SetColor(VoColor color);
    void SetStripComponent(StripComponent component);

    VoPoint ComputeMinimalSize() override;
    void PaintContent(VoDrawer& drawer) const override;
    bool OnInputEvent(const VoInputEvent& event) override;

private:
    /// Contains the color component that each axis of the plane shows, and the one that the strip shows.
    struct Axes {
        std::uint8_t VoHsv::*x;
        std::uint8_t VoHsv::*y;
        std::uint8_t VoHsv::*strip;
    };
    const Axes& GetAxes() const;
    void PickColorAt(VoPoint point);
    void RenderPlane();
    void RenderStrip();

    VoHsv hsv_{0, 128, 128};
    StripComponent stripComponent_ = kHue;
    VoBitmap plane_;
    VoBitmap strip_;
};
