/*
 * Implements the parts of the plain style that need more than a constant: its font and icon, fixed
 * colors and metrics, caption buttons, backgrounds, and the conversion of pointer positions to
 * values. Results depend only on the arguments, so the methods can be called in any order.
 * Trackers and scroll bars share GetFraction, which turns a pixel into a share of the control's
 * length.
 */
#include "host/look/plain_style.h"

#include "graphics/blend_mode.h"
#include "graphics/style_metric.h"

#include <cmath>

namespace {

/// Converts a pixel position to a fraction of the extent: 0 for the first pixel, 1 for the last one.
double GetFraction(int position, int extent) {
    // Extents of 0 and 1 would make the divisor -1 or 0. Clamping keeps positions outside the
    // control at its ends: with an extent of 11, 5 gives 0.5 and 20 gives 1.
    return extent > 1 ? std::clamp(static_cast<double>(position) / (extent - 1), 0.0, 1.0) : 0;
}

} // namespace

// Both glyphs advance by 7 pixels whatever the block width, so a block of width 6 leaves a gap of
// one pixel and one of width 7 leaves none. The glyph points to the mask in the same object, so a
// memberwise copy would still refer to the old mask.
VoHostPlainStyle::BlockFont::BlockFont(int blockWidth)
    : VoFont(9, 12, 1), blockMask_(blockWidth, 8),
      blockGlyph_{.advance = 7, .yOffset = 1, .image = &blockMask_}, emptyGlyph_{.advance = 7} {
    for (int y = 0; y < blockMask_.GetHeight(); ++y)
        for (int x = 0; x < blockMask_.GetWidth(); ++x)
            blockMask_.SetCoverage(x, y, 255);
}

VoBitmap VoHostPlainStyle::CreateIcon() {
    VoBitmap icon(kIconSize, kIconSize);
    icon.Fill(VoColor(0xff000000));
    return icon;
}

VoColor VoHostPlainStyle::GetValue(VoStdColor color, const VoControl*, std::uint8_t) {
    static constexpr std::uint32_t kColors[] = {0xff000000, 0xff808080, 0xffffff00, 0xffffffff,
                                                0xff404040, 0xffff0000, 0xff00ff00, 0xff0000ff};
    return VoColor(VoGetTableRow(kColors, color));
}

int VoHostPlainStyle::GetMetric(VoStyleMetric metric) {
    switch (metric) {
    case VoStyleMetric::kListBoxItemHeight:
    case VoStyleMetric::kTreeItemHeight:
        return 16;
    case VoStyleMetric::kListBoxItemCheckBoxSize:
    case VoStyleMetric::kTreeItemCheckBoxSize:
    case VoStyleMetric::kCheckBoxIconSize:
        return 12;
    case VoStyleMetric::kAlphaEnabled:
        return 255;
    case VoStyleMetric::kAlphaDisabled:
        return 128;
    case VoStyleMetric::kHorizontalSplitterSize:
    case VoStyleMetric::kVerticalSplitterSize:
        return 4;
    // Metrics without a case of their own silently become 0.
    default:
        return 0;
    }
}

std::vector<VoCaptionPart> VoHostPlainStyle::GetCaptionParts(const VoControl& control) {
    const auto& buttons = control.GetCaptionButtons();
    std::vector<VoCaptionPart> parts;
    // The squares end at the right edge: with a width of 100 and two buttons, they start at 68 and
    // 84. In a control narrower than its buttons, the first ones start at negative positions.
    int x = control.GetCurrentSize().x - static_cast<int>(buttons.size()) * kIconSize;
    for (const auto& button : buttons) {
        parts.push_back({.rectangle = VoMakeRectAt({x, 0}, {kIconSize, kIconSize}), .button = button.get()});
        x += kIconSize;
    }
    return parts;
}

void VoHostPlainStyle::DrawControl(const VoControl& control, VoDrawer& drawer) {
    const VoControlType type = control.GetControlType();
    if (type == VoControlType::kWindow || type == VoControlType::kMenu)
        drawer.FillRectangle(control.GetOwnRect(), drawer.GetStyleValue(VoStdColor::kLight),
                             VoBlendMode::kCopy);
}

void VoHostPlainStyle::DrawListItemBackground(const VoControl&, VoDrawer& drawer, const VoRect& row,
                                              const VoRowState& state) {
    if (state.isSelected)
        drawer.FillRectangle(row, drawer.GetStyleValue(VoStdColor::kHighlight), VoBlendMode::kCopy);
}

double VoHostPlainStyle::GetTrackerPosition(const VoControl& tracker, int x) {
    return GetFraction(x, tracker.GetCurrentSize().x);
}

int VoHostPlainStyle::GetScrollBarPosition(const VoControl& scrollBar, const VoScrollRange& range,
                                           const VoInputEvent& event) {
    // Releasing the button keeps the position that is already set.
    if (event.kind == VoInputKind::kLeftRelease)
        return range.position;
    const VoAxis axis = VoGetScrollBarAxis(scrollBar);
    const double fraction =
        GetFraction(VoGetComponent(event.point, axis), VoGetComponent(scrollBar.GetCurrentSize(), axis));
    // Subtracting as double keeps a wide range from overflowing an int.
    const double length = static_cast<double>(range.maximum) - range.minimum;
    // Rounds to the nearest position. With floor, this also works below zero, where a cast alone
    // would round up: -7.7 becomes -8. In a range from 0 to 10, a fraction of 0.25 gives 2.5 and
    // thus 3.
    return static_cast<int>(std::floor(range.minimum + fraction * length + 0.5));
}
