#include "gui/controls/bar_meter.h"

#include "core/rounding.h"
#include "graphics/blend_mode.h"

VoBarMeter::VoBarMeter(VoControl* parent, const VoString& name) : VoControl(parent, name) {
    SetControlType(VoControlType::kNoBackground);
    GetOptions().isTabStop = false;
    GetOptions().isPassive = true;
    ApplyStyleSize();
}

void VoBarMeter::SetScale(double minimum, double maximum) {
    minimum_ = minimum;
    maximum_ = maximum;
    Repaint();
}

/// Draws the segments between two levels. Segments are lines of one pixel with gaps of one pixel.
void VoBarMeter::DrawSegments(VoDrawer& drawer, double first, double last, VoColor color) const {
    // A level may be NaN. The conditions below are written so that NaN draws nothing.
    const double startFraction = (first - minimum_) / (maximum_ - minimum_);
    const double endFraction = (last - minimum_) / (maximum_ - minimum_);
    if (minimum_ == maximum_ || !(first <= last) || !(startFraction <= 1) || !(endFraction > 0))
        return;
    const VoRect area = GetOwnRect();
    const bool isHorizontal = area.GetHeight() < area.GetWidth();
    const int count = isHorizontal ? (area.right - area.left) / 2 : (area.bottom - area.top) / 2;
    const int end = VoRound<int>(std::min(endFraction, 1.0) * count);
    for (int i = VoRound<int>(std::max(startFraction, 0.0) * count); i <= end; ++i) {
        VoRect segment = area;
        if (isHorizontal)
            segment.left = segment.right = area.left + 2 * i;
        else
            segment.top = segment.bottom = area.bottom - 2 * i;
        drawer.FillRectangle(segment, color, VoBlendMode::kAlphablend);
    }
}

void VoBarMeter::PaintContent(VoDrawer& drawer) const {
    const VoColor scale = drawer.GetStyleValue(VoStdColor::kShape);
    DrawSegments(drawer, minimum_, maximum_, scale.WithScaledAlpha(32));
    const auto toColor = [&](const Color& color) {
        const auto* fixedColor = std::get_if<VoColor>(&color);
        return fixedColor ? *fixedColor : drawer.GetStyleValue(std::get<VoStdColor>(color));
    };
    for (const Range& range : ranges_) {
        const double first = range.first(), last = range.last();
        const double splitLevel = range.splitLevel.value_or(last);
        DrawSegments(drawer, first, std::min(last, splitLevel), toColor(range.color));
        if (splitLevel < last)
            DrawSegments(drawer, std::max(first, splitLevel), last, toColor(range.splitColor));
    }
}
