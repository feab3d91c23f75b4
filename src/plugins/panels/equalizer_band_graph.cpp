/*
 * Draws equalizer bands as numbered points with a width bar on either side, and lets the user edit
 * them with the mouse. HandleMouse receives the input: a press makes StartDrag choose a point or
 * one end of a bar, moves go to ContinueDrag, and a release ends the drag. The drag target, the
 * band index and the last mouse position carry the state between these calls. Changes of position
 * or width are clamped before the change event fires. Drawing and hit tests share GetBandPosition,
 * so a band is hit where it is seen.
 */
#include "plugins/panels/equalizer_band_graph.h"

#include "core/rounding.h"
#include "core/text/formatter.h"
#include "graphics/alpha_mask.h"
#include "graphics/blend_mode.h"
#include "graphics/font.h"
#include "graphics/scoped_clip_rect.h"
#include "gui/controls/color_box.h"
#include "gui/description/attribute_bindings.h"
#include "gui/editors/graph_editor.h"
#include "plugins/effects/equalizer/equalizer_plugin.h"

#include <algorithm>
#include <cmath>

namespace {

// Sizes in pixels, for a screen with a scale factor of 1.
constexpr int kPointRadius = 5;
constexpr int kMinBarLength = 10;              ///< length on each side of a point, for the narrowest band
constexpr int kMaxBarLength = 50;              ///< length on each side of a point, for the widest band
constexpr int kHitDistance = kPointRadius + 1; ///< maximum distance at which the mouse hits a point or bar

// Tests a rectangle, not a circle, and includes its border. The fraction is dropped first: a
// position of 20.9 counts as pixel 20, so a mouse at 26 is 6 pixels away.
bool IsNear(VoPointPrecise position, VoPoint point, int maxDistanceX, int maxDistanceY) {
    return std::abs(std::trunc(position.x) - point.x) <= maxDistanceX &&
           std::abs(std::trunc(position.y) - point.y) <= maxDistanceY;
}

/// Draws a digit. Centers its visible pixels at `middle`, because a line of text has different margins above
/// and below the digits.
void DrawNumber(VoDrawer& drawer, const VoGlyph& digit, VoPoint middle, VoColor color) {
    if (!digit.image)
        return;
    const VoPoint size = {digit.image->GetWidth(), digit.image->GetHeight()};
    drawer.DrawAlphaMask(VoMakeRectAt({middle.x - size.x / 2, middle.y - size.y / 2}, size), *digit.image, {},
                         color, VoBlendMode::kAlphablend);
}

// Must follow each change that could leave the valid range. Draw relies on a width from 0 to 1
// when it computes the length of the bars.
void ClampBand(VoEqualizerBand& band) {
    band.logFrequency =
        std::clamp(band.logFrequency, VoEqualizerBand::kMinLogFrequency, VoEqualizerBand::kMaxLogFrequency);
    band.gain = std::clamp(band.gain, -VoEqualizerBand::kMaxGain, VoEqualizerBand::kMaxGain);
    band.width = std::clamp(band.width, 0.0, 1.0);
}

} // namespace

// The table has six entries and the index isn't checked, so callers must pass a value below 6.
VoColor VoGetBandColor(std::size_t bandIndex) {
    constexpr VoColor kColors[] = {VoColor(0xff000000), VoColor(0xff784949), VoColor(0xff3c3924),
                                   VoColor(0xff577849), VoColor(0xff243c32), VoColor(0xff496578)};
    return kColors[bandIndex];
}

// Yields a light color in both cases, which stands out from the dark colors of VoGetBandColor.
// Black, for example, has a sum of 0, is below the limit of 381, and becomes white.
VoColor VoGetReadableTextColor(VoColor color) {
    const bool isLight = color.red + color.green + color.blue > 3 * 127;
    return isLight ? color : VoInvertColor(color);
}

VoValueRange VoEqualizerBandGraph::GetRangeX() const {
    return {VoEqualizerBand::kMinLogFrequency, VoEqualizerBand::kMaxLogFrequency};
}

VoValueRange VoEqualizerBandGraph::GetRangeY() const {
    return {-VoEqualizerBand::kMaxGain, VoEqualizerBand::kMaxGain};
}

// Uses the ranges of this graph for the axes. ContinueDrag converts mouse positions back with the
// same axes, so a dragged point stays under the mouse.
VoPointPrecise VoEqualizerBandGraph::GetBandPosition(const VoGraphEditor& editor,
                                                     const VoEqualizerBand& band) const {
    return {editor.GetAxis(VoAxis::kHorizontal, GetRangeX()).ToPixel(band.logFrequency),
            editor.GetAxis(VoAxis::kVertical, GetRangeY()).ToPixel(band.gain)};
}

void VoEqualizerBandGraph::Draw(const VoGraphEditor& editor, VoDrawer& drawer) const {
    constexpr std::uint8_t kDisabledOpacity = 90, kDisabledRimOpacity = 170, kPointOpacity = 221;
    const VoScopedClipRect clip(drawer, editor.GetInteractiveRect(), true);
    const VoColor textColor = GetColor(drawer);
    const VoFont& font = drawer.GetFont(VoStdFont::kSmall);
    const int radius = editor.ScaleWidth(kPointRadius), lineWidth = editor.ScaleWidth(1);
    const VoColor rimColor = VoGetOutlineColor(drawer);
    VoVector<VoRect> bars;
    for (std::size_t index = 0; index < bands_.size(); ++index) {
        const VoEqualizerBand& band = bands_[index];
        const std::uint8_t opacity = band.isEnabled ? 255 : kDisabledOpacity;
        const VoPoint position = VoGetNearestPixel(GetBandPosition(editor, band));
        const int x = position.x, y = position.y;
        // Combines the two opacities: an enabled band gets 221 * 255 >> 8 = 220, a disabled one
        // 221 * 90 >> 8 = 77.
        const VoColor fillColor =
            VoGetBandColor(index).WithAlpha(static_cast<std::uint8_t>(kPointOpacity * opacity >> 8));
        // Draws only the rim right away and stores the inner rectangle, which is filled later.
        const auto fillBar = [&](int left, int right, int height) {
            const VoRect bar = {left, y - height, right, y + height};
            drawer.FillRectangle(
                {bar.left - lineWidth, bar.top - lineWidth, bar.right + lineWidth, bar.bottom + lineWidth},
                rimColor, VoBlendMode::kAlphablend);
            bars.push_back(bar);
        };
        bars.clear();
        if (band.isEnabled) {
            // At a scale factor of 1, a width of 0.5 gives 30 pixels, half way between 10 and 50.
            const int length = VoRound<int>(
                std::lerp(editor.ScaleWidth(kMinBarLength), editor.ScaleWidth(kMaxBarLength), band.width));
            // The four rectangles meet without overlapping, since a translucent color would look
            // darker where it is applied twice. With a length of 30 at a scale factor of 1, the
            // left bar spans x - 29 to x - 5 and its end piece x - 31 to x - 29.
            fillBar(x - length + lineWidth, x - radius, lineWidth);
            fillBar(x + radius, x + length - lineWidth, lineWidth);
            fillBar(x - length - lineWidth, x - length + lineWidth, radius);
            fillBar(x + length - lineWidth, x + length + lineWidth, radius);
        }
        // Filled only after all the rims are drawn, because the rim of one rectangle would
        // otherwise cover the fill of its neighbor.
        for (const VoRect& bar : bars)
            drawer.FillRectangle(bar, fillColor, VoBlendMode::kAlphablend);
        drawer.FillEllipse(position, radius, fillColor, VoBlendMode::kAlphablend);
        // Builds a thicker outline from rings that are one pixel apart, the first just outside the
        // filled circle.
        for (int i = 0; i < lineWidth; ++i)
            drawer.DrawEllipse(position, radius + 1 + i,
                               rimColor.WithAlpha(band.isEnabled ? 255 : kDisabledRimOpacity),
                               VoBlendMode::kAlphablend);
        // Index 0 shows as 1. A single character is enough for up to nine bands.
        DrawNumber(drawer, font.GetGlyph(static_cast<char16_t>(u'1' + index)), position,
                   VoGetReadableTextColor(textColor).WithScaledAlpha(opacity));
    }
    // The label belongs to a drag and comes after the loop, so that no band is painted over it.
    if (dragTarget_ == DragTarget::kNone)
        return;
    const VoEqualizerBand& band = bands_[draggedBand_];
    editor.DrawPointLabel(drawer,
                          dragTarget_ == DragTarget::kPoint ? editor.FormatPoint(band.logFrequency, band.gain)
                                                            : VoFormat("Q = {0;.2}", band.GetQ()),
                          textColor);
}

// Finds disabled bands too, so that a double-click can enable them again. If points overlap, the
// lowest index wins.
int VoEqualizerBandGraph::FindBandPointAt(const VoGraphEditor& editor, VoPoint point) const {
    const int distance = editor.ScaleWidth(kHitDistance);
    for (std::size_t i = 0; i < bands_.size(); ++i)
        if (IsNear(GetBandPosition(editor, bands_[i]), point, distance, distance))
            return static_cast<int>(i);
    return -1;
}

// The area extends over the maximum bar length whatever the current width is, and it includes the
// point itself. Callers therefore have to look for a point first.
int VoEqualizerBandGraph::FindWidthBarAt(const VoGraphEditor& editor, VoPoint point) const {
    for (std::size_t i = 0; i < bands_.size(); ++i)
        if (bands_[i].isEnabled && IsNear(GetBandPosition(editor, bands_[i]), point,
                                          editor.ScaleWidth(kMaxBarLength), editor.ScaleWidth(kHitDistance)))
            return static_cast<int>(i);
    return -1;
}

void VoEqualizerBandGraph::FireEventAndRepaint(VoGraphEditor& editor, VoItemEvent<int>& event, int band) {
    event.Fire(*VoGetWindowsConfiguration(), {nullptr, this, band});
    editor.Repaint();
}

// Moves are handled even outside the editor, so a drag can continue there. Other actions need the
// mouse inside, because `band` is -1 elsewhere.
bool VoEqualizerBandGraph::HandleMouse(VoGraphEditor& editor, const VoInputEvent& event) {
    const VoPoint point = event.point;
    const bool isInside = editor.GetClientRect().Contains(point);
    const int band = isInside ? FindBandPointAt(editor, point) : -1;
    switch (event.kind) {
    case VoInputKind::kLeftPress:
        dragTarget_ = DragTarget::kNone;
        if (isInside)
            StartDrag(editor, point);
        editor.Repaint(); // shows the values of the dragged band
        // True only if a width bar was hit. A press on a point also starts a drag, but returns
        // false.
        return dragTarget_ == DragTarget::kLeftEnd || dragTarget_ == DragTarget::kRightEnd;
    case VoInputKind::kLeftDoubleClick:
        // The first press of the double-click may have started a drag, which must not go on.
        dragTarget_ = DragTarget::kNone;
        if (band < 0)
            return false;
        bands_[band].isEnabled ^= true;
        FireEventAndRepaint(editor, changeEvent_, band);
        return true;
    case VoInputKind::kMouseMove:
        return ContinueDrag(editor, point, event.IsHeld(kVoControlHeld));
    case VoInputKind::kLeftRelease:
        // Repaints only if a drag was active, to remove its label.
        if (std::exchange(dragTarget_, DragTarget::kNone) != DragTarget::kNone)
            editor.Repaint();
        return true;
    case VoInputKind::kRightPress:
        if (isInside)
            rightPressedBand_ = band;
        return false;
    case VoInputKind::kRightRelease:
        // The menu opens only if press and release hit the same band. The test for 0 is needed
        // because two misses are both -1 and would compare as equal.
        if (band >= 0 && band == rightPressedBand_)
            FireEventAndRepaint(editor, contextMenuEvent_, band);
        return true;
    case VoInputKind::kWheel: {
        constexpr double kStep = 0.025, kFineStep = 0.0005;
        if (band < 0)
            return false;
        VoEqualizerBand& changedBand = bands_[band];
        // One notch changes the width by 0.025, so the full range takes 40 notches, or 2000 with
        // Ctrl held.
        changedBand.width += (event.IsHeld(kVoControlHeld) ? kFineStep : kStep) * event.GetWheelNotches();
        ClampBand(changedBand);
        FireEventAndRepaint(editor, changeEvent_, band);
        return true;
    }
    default:
        return false;
    }
}

// Expects `dragTarget_` to be kNone, and leaves it so if nothing is hit. Points come before bars,
// because the area of a bar covers its point.
void VoEqualizerBandGraph::StartDrag(const VoGraphEditor& editor, VoPoint point) {
    lastMousePoint_ = point;
    if (draggedBand_ = FindBandPointAt(editor, point); draggedBand_ >= 0)
        dragTarget_ = DragTarget::kPoint;
    else if (draggedBand_ = FindWidthBarAt(editor, point); draggedBand_ >= 0)
        dragTarget_ = point.x < GetBandPosition(editor, GetDraggedBand()).x ? DragTarget::kLeftEnd
                                                                            : DragTarget::kRightEnd;
}

bool VoEqualizerBandGraph::ContinueDrag(VoGraphEditor& editor, VoPoint point, bool isFine) {
    constexpr double kFineStep = 0.0005; // fraction of the range per pixel
    // Stored even when nothing is dragged and in the coarse mode, so that pressing Ctrl in the
    // middle of a drag continues from the current position without a jump.
    const VoPoint movement = point - std::exchange(lastMousePoint_, point);
    if (dragTarget_ == DragTarget::kNone)
        return false;
    VoEqualizerBand& band = GetDraggedBand();
    if (dragTarget_ == DragTarget::kPoint && isFine) {
        // Fine mode is relative: 100 pixels move the band by 5% of the range. Coarse mode puts the
        // band directly at the mouse.
        band.logFrequency += movement.x * GetRangeX().GetExtent() * kFineStep;
        // Subtracted because pixels count downwards while the gain grows upwards.
        band.gain -= movement.y * GetRangeY().GetExtent() * kFineStep;
    } else if (dragTarget_ == DragTarget::kPoint) {
        band.logFrequency = editor.GetAxis(VoAxis::kHorizontal, GetRangeX()).ToValue(point.x);
        band.gain = editor.GetAxis(VoAxis::kVertical, GetRangeY()).ToValue(point.y);
    } else if (isFine) {
        // Moving the left end to the left makes the band wider, hence the reversed sign.
        band.width += (dragTarget_ == DragTarget::kLeftEnd ? -movement.x : movement.x) * kFineStep;
    } else {
        const double minLength = editor.ScaleWidth(kMinBarLength),
                     maxLength = editor.ScaleWidth(kMaxBarLength);
        // The inverse of the interpolation in Draw: at a scale factor of 1, a distance of 30 gives
        // (30 - 10) / (50 - 10) = 0.5. A distance of 5 gives -0.125, which ClampBand raises to 0.
        band.width =
            (std::abs(GetBandPosition(editor, band).x - point.x) - minLength) / (maxLength - minLength);
    }
    ClampBand(band);
    FireEventAndRepaint(editor, changeEvent_, draggedBand_);
    return true;
}

// During a drag the cursor follows the drag target, even if the mouse has moved away from the band
// or onto another one.
std::optional<VoStdCursor> VoEqualizerBandGraph::GetCursor(const VoGraphEditor& editor, VoPoint point) const {
    if (dragTarget_ == DragTarget::kPoint ||
        (dragTarget_ == DragTarget::kNone && FindBandPointAt(editor, point) >= 0))
        return VoStdCursor::kMove;
    return dragTarget_ != DragTarget::kNone || FindWidthBarAt(editor, point) >= 0
               ? VoStdCursor::kArrowLeftRight
               : VoStdCursor::kArrow;
}

void VoEqualizerBandGraph::GetHelpText(VoXMLItem& help) const {
    VoAddUsageHints(
        help,
        {"<control>Left mouse button</control> can be used to drag a <i>point</i> or <i>point width</i>. "
         "Hold <control>Ctrl</control> to gain more accuracy.",
         "<control>Left mouse button double-click</control> enables or disables the point.",
         "<control>Mouse wheel</control> modifies a <i>point width</i>. Hold <control>Ctrl</control> to gain "
         "more accuracy."});
}

bool VoEqualizerBandGraph::SaveState(VoXMLItem& state) const {
    // Clears the items of an earlier save, so that they don't remain beside the new ones.
    state.RemoveSubItems("point");
    VoSaveBands(bands_, state);
    return true;
}

void VoEqualizerBandGraph::LoadState(const VoXMLItem& state) {
    // A drag from before the load must not go on to change the loaded bands.
    EndDrag();
    VoLoadBands(bands_, state);
    // Loaded values may be out of range, and the drawing code relies on the limits.
    std::ranges::for_each(bands_, ClampBand);
    // Fires once for the whole load, with index 0, although other bands may have changed too. A
    // listener must not conclude that only the first band is new.
    changeEvent_.Fire(*VoGetWindowsConfiguration(), {nullptr, this, 0});
}
