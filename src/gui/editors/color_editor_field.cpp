#include "gui/editors/color_editor_field.h"

#include "graphics/blend_mode.h"

namespace {

// Pixels of a description.
constexpr int kSize = 256; ///< of the plane, and the height of the strip: one for each value of a component
constexpr int kStripWidth = 24;
constexpr int kStripGap = 16;
constexpr int kStripLeft = kSize + kStripGap;
constexpr int kTick = 8; ///< beside the strip

std::uint8_t LimitToByte(int value) {
    return static_cast<std::uint8_t>(std::clamp(value, 0, 255));
}

} // namespace

VoColorEditorField::VoColorEditorField(VoControl* parent, const VoString& name)
    : VoControl(parent, name), plane_(kSize, kSize, true), strip_(kStripWidth, kSize, true) {
    SetControlType(VoControlType::kNoBackground);
    Options().isTabStop = false;
    RenderPlane();
    RenderStrip();
    ApplyStyleSize();
}

const VoColorEditorField::Axes& VoColorEditorField::GetAxes() const {
    static constexpr Axes kAxes[] = {
        {&VoHsv::saturation, &VoHsv::value, &VoHsv::hue},
        {&VoHsv::hue, &VoHsv::value, &VoHsv::saturation},
        {&VoHsv::hue, &VoHsv::saturation, &VoHsv::value},
    };
    return kAxes[mode_];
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
    if (hsv.value == 0)
        hsv.saturation = hsv_.saturation;
    if (hsv.value == 0 || hsv.saturation == 0)
        hsv.hue = hsv_.hue;
    SetHsv(hsv);
}

void VoColorEditorField::SetMode(Mode mode) {
    mode_ = mode;
    SetHsv(hsv_);
}

// Pictures

void VoColorEditorField::RenderPlane() {
    const Axes& axes = GetAxes();
    VoHsv hsv = hsv_;
    for (int y = 0; y < kSize; ++y) {
        hsv.*axes.y = LimitToByte(255 - y);
        const auto row = plane_.GetRow(y);
        for (int x = 0; x < kSize; ++x) {
            hsv.*axes.x = LimitToByte(x);
            row[x] = VoHsvToRgb(hsv);
        }
    }
    GetStyle().GetControlState(*this).BitmapChanged(plane_);
}

void VoColorEditorField::RenderStrip() {
    // All hues, whether or not the present colour has any.
    VoHsv hsv = mode_ == kHue ? VoHsv{0, 255, 255} : hsv_;
    for (int y = 0; y < kSize; ++y) {
        hsv.*GetAxes().strip = LimitToByte(255 - y);
        strip_.FillHorizontalLine(0, y, kStripWidth - 1, VoHsvToRgb(hsv));
    }
    GetStyle().GetControlState(*this).BitmapChanged(strip_);
}

VoPoint VoColorEditorField::ComputeMinimalSize() {
    return {ScaleWidth(kStripLeft + kStripWidth + kStripGap), ScaleHeight(kSize)};
}

void VoColorEditorField::PaintContent(VoDrawer& drawer) const {
    const auto draw = [&](const VoBitmap& picture, int left) {
        const VoPoint size = {ScaleWidth(picture.GetWidth()), ScaleHeight(picture.GetHeight())};
        drawer.DrawStretchedBitmap(VoRectAt({ScaleWidth(left), 0}, size), picture, picture.GetBounds(), 255,
                                   VoBlendMode::kCopy);
    };
    const Axes& axes = GetAxes();
    draw(plane_, 0);
    const VoPoint marker = {hsv_.*axes.x, 255 - hsv_.*axes.y};
    const VoColor under = plane_.GetPixel(marker.x, marker.y);
    const bool isBright = std::max({under.red, under.green, under.blue}) >= 128;
    drawer.DrawEllipse({ScaleWidth(marker.x), ScaleHeight(marker.y)}, ScaleWidth(4),
                       VoColor(isBright ? 0xff000000 : 0xffffffff), VoBlendMode::kAlphablend);

    draw(strip_, kStripLeft);
    const int row = ScaleHeight(255 - hsv_.*axes.strip);
    const VoColor tick = drawer.GetStyleValue(VoStdColor::kShape);
    for (const int left : {kStripLeft - kTick, kStripLeft + kStripWidth}) {
        drawer.MoveTo({ScaleWidth(left), row});
        drawer.LineTo({ScaleWidth(left + kTick) - 1, row}, tick, VoBlendMode::kAlphablend);
    }
}

// Input

bool VoColorEditorField::OnInputEvent(const VoInputEvent& event) {
    if (event.kind != VoInputKind::kPress && event.kind != VoInputKind::kMove)
        return VoControl::OnInputEvent(event);
    if (IsPressed(VoClick::kLeft))
        Pick(event.point);
    return true;
}

void VoColorEditorField::Pick(VoPoint point) {
    const VoGuiLock lock;
    const Axes& axes = GetAxes();
    const std::uint8_t y = LimitToByte(255 - point.y * kSize / ScaleHeight(kSize));
    if (point.x < ScaleWidth(kSize + kStripGap / 2)) {
        hsv_.*axes.x = LimitToByte(point.x * kSize / ScaleWidth(kSize));
        hsv_.*axes.y = y;
        RenderStrip();
    } else {
        hsv_.*axes.strip = y;
        RenderPlane();
    }
    Repaint();
    NotifyChange();
}
