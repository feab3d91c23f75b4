/*
 * Lets the user pick a color by mouse as hue, saturation and value. `hsv_` holds the color, and
 * two bitmaps show it: the plane varies two components, and the strip varies the third. The plane
 * depends on the component of the strip, and the strip usually on those of the plane, so a change
 * in one area makes the other bitmap outdated. Painting only stretches the finished bitmaps and
 * adds markers. Mouse input ends in a change notification, but the setters send none.
 */
#include "gui/editors/color_editor_field.h"

#include "graphics/blend_mode.h"

namespace {

// Sizes in pixels, before they are scaled for the screen

/// The width and height of the plane, and the height of the strip. Color components range from 0 to 255, so
/// each value has its own pixel.
constexpr int kPlaneSize = 256;
constexpr int kStripWidth = 24;
constexpr int kStripGap = 16;
constexpr int kStripLeft = kPlaneSize + kStripGap;
constexpr int kTickLength = 8; ///< the ticks on both sides of the strip mark the current value

std::uint8_t ClampToByte(int value) {
    return static_cast<std::uint8_t>(std::clamp(value, 0, 255));
}

} // namespace

VoColorEditorField::VoColorEditorField(VoControl* parent, const VoString& name)
    : VoControl(parent, name), plane_(kPlaneSize, kPlaneSize, true), strip_(kStripWidth, kPlaneSize, true) {
    SetControlType(VoControlType::kNoBackground);
    GetOptions().isTabStop = false;
    RenderPlane();
    RenderStrip();
    ApplyStyleSize();
}

const VoColorEditorField::Axes& VoColorEditorField::GetAxes() const {
    // The rows have the order of the enumerators of `StripComponent`, because `stripComponent_` is
    // the index.
    static constexpr Axes kAxes[] = {
        {&VoHsv::saturation, &VoHsv::value, &VoHsv::hue},
        {&VoHsv::hue, &VoHsv::value, &VoHsv::saturation},
        {&VoHsv::hue, &VoHsv::saturation, &VoHsv::value},
    };
    return kAxes[stripComponent_];
}

void VoColorEditorField::SetHsv(VoHsv hsv) {
    const VoGuiLock lock;
    hsv_ = hsv;
    RenderPlane();
    RenderStrip();
    Repaint();
}

void VoColorEditorField::SetColor(VoColor color) {
    VoHsv hsv = VoRgbToHsv(color);
    // For the gray 0xff808080 the saturation is 0, so the old hue stays, and the plane and the
    // strip don't jump to another hue. For black, the old saturation stays too.
    if (hsv.value == 0)
        hsv.saturation = hsv_.saturation;
    if (hsv.value == 0 || hsv.saturation == 0)
        hsv.hue = hsv_.hue;
    SetHsv(hsv);
}

void VoColorEditorField::SetStripComponent(StripComponent component) {
    stripComponent_ = component;
    // Each axis may now stand for another component, so both bitmaps must be rendered again.
    SetHsv(hsv_);
}

// Rendering

void VoColorEditorField::RenderPlane() {
    const Axes& axes = GetAxes();
    VoHsv hsv = hsv_;
    for (int y = 0; y < kPlaneSize; ++y) {
        // The top row stands for 255 and the bottom row for 0. `PaintContent` and `PickColorAt`
        // must invert y in the same way.
        hsv.*axes.y = ClampToByte(255 - y);
        const auto row = plane_.GetRow(y);
        for (int x = 0; x < kPlaneSize; ++x) {
            hsv.*axes.x = ClampToByte(x);
            row[x] = VoHsvToRgb(hsv);
        }
    }
    GetStyle().GetControlState(*this).BitmapChanged(plane_);
}

void VoColorEditorField::RenderStrip() {
    // Hues are shown with full saturation and value, so that they are visible even if the current color is
    // gray.
    VoHsv hsv = stripComponent_ == kHue ? VoHsv{0, 255, 255} : hsv_;
    for (int y = 0; y < kPlaneSize; ++y) {
        hsv.*GetAxes().strip = ClampToByte(255 - y);
        strip_.FillHorizontalLine(0, y, kStripWidth - 1, VoHsvToRgb(hsv));
    }
    GetStyle().GetControlState(*this).BitmapChanged(strip_);
}

VoPoint VoColorEditorField::ComputeMinimalSize() {
    return {ScaleWidth(kStripLeft + kStripWidth + kStripGap), ScaleHeight(kPlaneSize)};
}

void VoColorEditorField::PaintContent(VoDrawer& drawer) const {
    const auto draw = [&](const VoBitmap& bitmap, int left) {
        const VoPoint size = {ScaleWidth(bitmap.GetWidth()), ScaleHeight(bitmap.GetHeight())};
        drawer.DrawStretchedBitmap(VoMakeRectAt({ScaleWidth(left), 0}, size), bitmap, bitmap.GetBounds(), 255,
                                   VoBlendMode::kCopy);
    };
    const Axes& axes = GetAxes();
    draw(plane_, 0);
    // The marker is in unscaled pixels of the plane, so that it can also be used to read the color
    // below it. It is scaled only for drawing.
    const VoPoint marker = {hsv_.*axes.x, 255 - hsv_.*axes.y};
    const VoColor background = plane_.GetPixel(marker.x, marker.y);
    const bool isBright = std::max({background.red, background.green, background.blue}) >= 128;
    drawer.DrawEllipse({ScaleWidth(marker.x), ScaleHeight(marker.y)}, ScaleWidth(4),
                       VoColor(isBright ? 0xff000000 : 0xffffffff), VoBlendMode::kAlphablend);

    draw(strip_, kStripLeft);
    const int row = ScaleHeight(255 - hsv_.*axes.strip);
    const VoColor tickColor = drawer.GetStyleValue(VoStdColor::kShape);
    // Before scaling, the ticks cover the columns 264 to 271 and 296 to 303.
    for (const int left : {kStripLeft - kTickLength, kStripLeft + kStripWidth}) {
        drawer.MoveTo({ScaleWidth(left), row});
        drawer.LineTo({ScaleWidth(left + kTickLength) - 1, row}, tickColor, VoBlendMode::kAlphablend);
    }
}

// Input

bool VoColorEditorField::OnInputEvent(const VoInputEvent& event) {
    if (event.kind != VoInputKind::kLeftPress && event.kind != VoInputKind::kMouseMove)
        return VoControl::OnInputEvent(event);
    if (IsPressed(VoClick::kLeft))
        PickColorAt(event.point);
    return true;
}

void VoColorEditorField::PickColorAt(VoPoint point) {
    const VoGuiLock lock;
    const Axes& axes = GetAxes();
    // Converts screen pixels back to plane pixels. If the screen scale is 200%, y = 100 gives 100
    // * 256 / 512 = 50, and so the component 205. Clamping handles positions outside of the field
    // during a drag.
    const std::uint8_t y = ClampToByte(255 - point.y * kPlaneSize / ScaleHeight(kPlaneSize));
    // The border between the two areas is the middle of the gap, at 264 before scaling.
    if (point.x < ScaleWidth(kPlaneSize + kStripGap / 2)) {
        hsv_.*axes.x = ClampToByte(point.x * kPlaneSize / ScaleWidth(kPlaneSize));
        hsv_.*axes.y = y;
        // The plane itself stays valid, because it depends only on the component of the strip.
        RenderStrip();
    } else {
        hsv_.*axes.strip = y;
        RenderPlane();
    }
    Repaint();
    NotifyChange();
}
