/*
 * Draws the bands of an equalizer as numbered points and turns mouse input into changes of those
 * bands, which belong to the caller and are edited in place. HandleMouse is the entry for input: a
 * press lets StartDrag choose a target, moves go through MovePoint, and a release ends the drag.
 * The kind of drag and the index of its band are shared state that Draw and GetCursor read too,
 * and the index counts only while a drag is on. The changes made by dragging, wheel and loading
 * pass through Limit before the change event is fired.
 */
#include "plugins/panels/equalizer_bands.h"

#include "core/rounding.h"
#include "core/text/formatter.h"
#include "graphics/alpha_mask.h"
#include "graphics/blend_mode.h"
#include "graphics/font.h"
#include "graphics/scoped_clip_rect.h"
#include "gui/controls/color_box.h"
#include "gui/description/members.h"
#include "gui/editors/graph_editor.h"
#include "plugins/effects/equalizer/equalizer_plugin.h"

#include <algorithm>
#include <cmath>

namespace {

// Pixels of a screen at scale 1.
constexpr int kRadius = 5;          ///< of a point
constexpr int kShortest = 10;       ///< from a point to the ends of the narrowest band
constexpr int kLongest = 50;        ///< and to those of the widest
// One pixel more than the radius, so that the rim around a point can be grabbed as well.
constexpr int kReach = kRadius + 1; ///< of the mouse around a point or a bar

bool IsNear(VoPointPrecise place, VoPoint point, int across, int along) {
    return std::abs(std::trunc(place.x) - point.x) <= across &&
           std::abs(std::trunc(place.y) - point.y) <= along;
}

/// A digit whose ink, not its line, is in the middle.
void DrawNumber(VoDrawer& drawer, const VoGlyph& digit, VoPoint middle, VoColor color) {
    // A glyph without an image has nothing to center.
    if (!digit.image)
        return;
    const VoPoint size = {digit.image->GetWidth(), digit.image->GetHeight()};
    drawer.DrawAlphaMask(VoRectAt({middle.x - size.x / 2, middle.y - size.y / 2}, size), *digit.image, {},
                         color, VoBlendMode::kAlphablend);
}

// Moves out-of-range values to the nearest limit, so callers may add or compute freely and call
// this afterwards.
void Limit(VoEqualizerBand& band) {
    band.pitch = std::clamp(band.pitch, VoEqualizerBand::kLowestPitch, VoEqualizerBand::kHighestPitch);
    band.gain = std::clamp(band.gain, -VoEqualizerBand::kHighestGain, VoEqualizerBand::kHighestGain);
    band.width = std::clamp(band.width, 0.0, 1.0);
}

} // namespace

// The table has six colors and the index isn't checked, so it must be below 6.
VoColor VoGetBandColor(std::size_t band) {
    constexpr VoColor kColors[] = {VoColor(0xff000000), VoColor(0xff784949), VoColor(0xff3c3924),
                                   VoColor(0xff577849), VoColor(0xff243c32), VoColor(0xff496578)};
    return kColors[band];
}

// Light means that the average of the three channels is above 127. A gray of 200 gives 600 > 381
// and is kept, while black gives 0 and is replaced by its contrast.
VoColor VoGetBandTextColor(VoColor color) {
    const bool isLight = color.red + color.green + color.blue > 3 * 127;
    return isLight ? color : VoGetContrast(color);
}

VoSpan VoEqualizerBandGraph::GetRangeX() const {
    return {VoEqualizerBand::kLowestPitch, VoEqualizerBand::kHighestPitch};
}

VoSpan VoEqualizerBandGraph::GetRangeY() const {
    return {-VoEqualizerBand::kHighestGain, VoEqualizerBand::kHighestGain};
}

// Goes through the same axes and ranges as MovePoint, which does the reverse, so a dragged point
// stays under the mouse.
VoPointPrecise VoEqualizerBandGraph::GetPlace(const VoGraphEditor& editor,
                                              const VoEqualizerBand& band) const {
    return {editor.GetAxis(VoAxis::kHorizontal, GetRangeX()).ToPixel(band.pitch),
            editor.GetAxis(VoAxis::kVertical, GetRangeY()).ToPixel(band.gain)};
}

void VoEqualizerBandGraph::Draw(const VoGraphEditor& editor, VoDrawer& drawer) const {
    constexpr std::uint8_t kDisabled = 90, kDisabledRim = 170, kPoint = 221;
    const VoScopedClipRect clip(drawer, editor.GetPointRect(), true);
    const VoColor text = GetColor(drawer);
    const VoFont& font = drawer.GetFont(VoStdFont::kSmall);
    const int radius = editor.ScaleWidth(kRadius), thin = editor.ScaleWidth(1);
    const VoColor rim = VoGetRimColor(drawer);
    VoVector<VoRect> bars;
    for (std::size_t index = 0; index < bands_.size(); ++index) {
        const VoEqualizerBand& band = bands_[index];
        const std::uint8_t share = band.isEnabled ? 255 : kDisabled;
        const VoPoint place = VoGetNearestPixel(GetPlace(editor, band));
        const int x = place.x, y = place.y;
        // Points stay translucent even when enabled: 221 * 255 >> 8 is 220, and a disabled band
        // gets 221 * 90 >> 8 = 77.
        const VoColor fill = VoGetBandColor(index).WithAlpha(static_cast<std::uint8_t>(kPoint * share >> 8));
        // Paints just the rim and remembers the bar. The fills follow once all rims of the band
        // are painted, since otherwise the rim of one bar would cover the fill of its neighbor.
        const auto fillBar = [&](int left, int right, int height) {
            const VoRect bar = {left, y - height, right, y + height};
            drawer.FillRectangle({bar.left - thin, bar.top - thin, bar.right + thin, bar.bottom + thin}, rim,
                                 VoBlendMode::kAlphablend);
            bars.push_back(bar);
        };
        bars.clear();
        if (band.isEnabled) {
            // Width 0 to 1 maps linearly to the distance of the ends. At scale 1, a width of 0.5
            // gives 30 pixels. MovePoint inverts this formula, so change both together.
            const int length = VoRound<int>(
                std::lerp(editor.ScaleWidth(kShortest), editor.ScaleWidth(kLongest), band.width));
            // The horizontal bars stop where the upright ends begin, because overlapping
            // translucent fills would show as darker spots. With length 30 and thin 1, the left
            // bar covers x - 29 to x - 5 and its end x - 31 to x - 29.
            fillBar(x - length + thin, x - radius, thin);
            fillBar(x + radius, x + length - thin, thin);
            fillBar(x - length - thin, x - length + thin, radius);
            fillBar(x + length - thin, x + length + thin, radius);
        }
        for (const VoRect& bar : bars)
            drawer.FillRectangle(bar, fill, VoBlendMode::kAlphablend);
        drawer.FillEllipse(place, radius, fill, VoBlendMode::kAlphablend);
        // Circles of growing radius make a rim that is as thick as the scaled line.
        for (int i = 0; i < thin; ++i)
            drawer.DrawEllipse(place, radius + 1 + i, rim.WithAlpha(band.isEnabled ? 255 : kDisabledRim),
                               VoBlendMode::kAlphablend);
        // Adding the index to '1' yields a digit for the first nine bands only.
        DrawNumber(drawer, font.GetGlyph(static_cast<char16_t>(u'1' + index)), place,
                   VoGetBandTextColor(text).Faded(share));
    }
    // The label with the current values belongs to a drag, and without one the active index may be
    // -1.
    if (drag_ == Drag::kNone)
        return;
    const VoEqualizerBand& band = bands_[active_];
    editor.DrawPointLabel(drawer,
                          drag_ == Drag::kPoint ? editor.FormatPoint(band.pitch, band.gain)
                                                : VoFormat("Q = {0;.2}", band.GetQ()),
                          text);
}

// Where points overlap, the band with the lowest index wins. Disabled bands are found too, which
// lets a double-click enable them again.
int VoEqualizerBandGraph::FindPoint(const VoGraphEditor& editor, VoPoint point) const {
    const int reach = editor.ScaleWidth(kReach);
    for (std::size_t i = 0; i < bands_.size(); ++i)
        if (IsNear(GetPlace(editor, bands_[i]), point, reach, reach))
            return static_cast<int>(i);
    return -1;
}

// Skips disabled bands, as they are drawn without bars. The area reaches as far as the widest band
// on both sides, whatever the width of this one, and includes the point itself, so callers look
// for a point first.
int VoEqualizerBandGraph::FindBar(const VoGraphEditor& editor, VoPoint point) const {
    for (std::size_t i = 0; i < bands_.size(); ++i)
        if (bands_[i].isEnabled && IsNear(GetPlace(editor, bands_[i]), point, editor.ScaleWidth(kLongest),
                                          editor.ScaleWidth(kReach)))
            return static_cast<int>(i);
    return -1;
}

// The handlers run before the repaint is requested, so they can still adjust what it will show.
void VoEqualizerBandGraph::Notify(VoGraphEditor& editor, VoItemEvent<int>& event, int band) {
    event.Fire(*VoGetWindowsConfiguration(), {nullptr, this, band});
    editor.Repaint();
}

bool VoEqualizerBandGraph::HandleMouse(VoGraphEditor& editor, const VoInputEvent& event) {
    const VoPoint point = event.point;
    const bool isInside = editor.GetClientRect().Contains(point);
    // Outside the client area no band is found, but a drag goes on there, because moves don't use
    // this index.
    const int band = isInside ? FindPoint(editor, point) : -1;
    switch (event.kind) {
    case VoInputKind::kPress:
        drag_ = Drag::kNone;
        if (isInside)
            StartDrag(editor, point);
        return drag_ == Drag::kLeftEnd || drag_ == Drag::kRightEnd;
    case VoInputKind::kDoubleClick:
        drag_ = Drag::kNone;
        if (band < 0)
            return false;
        bands_[band].isEnabled ^= true;
        Notify(editor, changed_, band);
        return true;
    case VoInputKind::kMove:
        return MovePoint(editor, point, event.IsHeld(kVoControlHeld));
    case VoInputKind::kRelease:
        // The repaint removes the label of the drag.
        if (std::exchange(drag_, Drag::kNone) != Drag::kNone)
            editor.Repaint();
        return true;
    case VoInputKind::kRightPress:
        if (isInside)
            rightPressed_ = band;
        return false;
    case VoInputKind::kRightRelease:
        // Counts as a click only if the button went down on the same point.
        if (band >= 0 && band == rightPressed_)
            Notify(editor, menuAsked_, band);
        return true;
    case VoInputKind::kWheel: {
        // A notch changes the width by 1/40 of its range, or by 1/2000 with Ctrl.
        constexpr double kStep = 0.025, kFineStep = 0.0005;
        if (band < 0)
            return false;
        VoEqualizerBand& turned = bands_[band];
        turned.width += (event.IsHeld(kVoControlHeld) ? kFineStep : kStep) * event.GetNotches();
        Limit(turned);
        Notify(editor, changed_, band);
        return true;
    }
    default:
        return false;
    }
}

// Points take precedence over bars. If neither is hit, the drag state stays at kNone, which the
// press handler has set before.
void VoEqualizerBandGraph::StartDrag(const VoGraphEditor& editor, VoPoint point) {
    last_ = point;
    if (active_ = FindPoint(editor, point); active_ >= 0)
        drag_ = Drag::kPoint;
    else if (active_ = FindBar(editor, point); active_ >= 0)
        drag_ = point.x < GetPlace(editor, Active()).x ? Drag::kLeftEnd : Drag::kRightEnd;
}

bool VoEqualizerBandGraph::MovePoint(VoGraphEditor& editor, VoPoint point, bool isFine) {
    constexpr double kFine = 0.0005; // of the range, for a pixel
    // The last position is updated on every move, even without a drag or Ctrl, so pressing Ctrl in
    // the middle of a drag doesn't make the band jump by the distance covered before.
    const VoPoint moved = point - std::exchange(last_, point);
    if (drag_ == Drag::kNone)
        return false;
    VoEqualizerBand& band = Active();
    // Fine mode is relative: 100 pixels move the band by 5% of the range. The gain is subtracted
    // because y grows downwards.
    if (drag_ == Drag::kPoint && isFine) {
        band.pitch += moved.x * GetRangeX().GetExtent() * kFine;
        band.gain -= moved.y * GetRangeY().GetExtent() * kFine;
    } else if (drag_ == Drag::kPoint) {
        band.pitch = editor.GetAxis(VoAxis::kHorizontal, GetRangeX()).ToValue(point.x);
        band.gain = editor.GetAxis(VoAxis::kVertical, GetRangeY()).ToValue(point.y);
    } else if (isFine) {
        // Moving the left end to the left widens the band, hence the opposite sign.
        band.width += (drag_ == Drag::kLeftEnd ? -moved.x : moved.x) * kFine;
    } else {
        const double shortest = editor.ScaleWidth(kShortest), longest = editor.ScaleWidth(kLongest);
        // At scale 1, a mouse 30 pixels from the point gives (30 - 10) / 40 = 0.5. Closer than 10
        // pixels the result is negative, which Limit turns into 0.
        band.width = (std::abs(GetPlace(editor, band).x - point.x) - shortest) / (longest - shortest);
    }
    Limit(band);
    Notify(editor, changed_, active_);
    return true;
}

std::optional<VoStdCursor> VoEqualizerBandGraph::GetCursor(const VoGraphEditor& editor, VoPoint point) const {
    // A running drag decides the cursor, so it doesn't flicker when the mouse leaves the point or
    // bar.
    if (drag_ == Drag::kPoint || (drag_ == Drag::kNone && FindPoint(editor, point) >= 0))
        return VoStdCursor::kMove;
    return drag_ != Drag::kNone || FindBar(editor, point) >= 0 ? VoStdCursor::kArrowLeftRight
                                                               : VoStdCursor::kArrow;
}

void VoEqualizerBandGraph::GetHelpText(VoXMLItem& help) const {
    VoAddHints(
        help,
        {"<control>Left mouse button</control> can be used to drag a <i>point</i> or <i>point width</i>.Hold "
         "<control>Ctrl</control> to gain more accuracy.",
         "<control>Left mouse button double-click</control> enables or disables the point.",
         "<control>Mouse wheel</control> modifies a <i>point width</i>.Hold <control>Ctrl</control> to gain "
         "more accuracy."});
}

bool VoEqualizerBandGraph::SaveState(VoXMLItem& state) const {
    // Drops points that the item already holds, so that saving into it again doesn't leave old
    // ones behind.
    state.RemoveSubItems("point");
    VoSaveBands(bands_, state);
    return true;
}

void VoEqualizerBandGraph::LoadState(const VoXMLItem& state) {
    // A drag must not go on with a band whose values are about to be replaced.
    EndDrag();
    VoLoadBands(bands_, state);
    std::ranges::for_each(bands_, Limit);
    // All bands may have changed, but the event carries a single index, so handlers must not rely
    // on the 0.
    changed_.Fire(*VoGetWindowsConfiguration(), {nullptr, this, 0});
}
