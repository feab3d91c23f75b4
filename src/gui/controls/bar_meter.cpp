#include "gui/controls/bar_meter.h"

#include "core/rounding.h"
#include "graphics/blend_mode.h"

VoBarMeter::VoBarMeter(VoControl* parent, const VoString& name) : VoControl(parent, name) {
    SetControlType(VoControlType::kNoBackground);
    Options().isTabStop = false;
    Options().isPassive = true;
    ApplyStyleSize();
}

void VoBarMeter::SetScale(double minimum, double maximum) {
    minimum_ = minimum;
    maximum_ = maximum;
    Repaint();
}

/// Lines one pixel thick, every second pixel along the longer side.
void VoBarMeter::DrawSegments(VoDrawer& drawer, double first, double last, VoColor color) const {
    // Levels come from live sound: what is no number lights nothing.
    const double from = (first - minimum_) / (maximum_ - minimum_);
    const double to = (last - minimum_) / (maximum_ - minimum_);
    if (minimum_ == maximum_ || !(first <= last) || !(from <= 1) || !(to > 0))
        return;
    const VoRect area = GetOwnRect();
    const bool isHorizontal = area.GetHeight() < area.GetWidth();
    const int count = isHorizontal ? (area.right - area.left) / 2 : (area.bottom - area.top) / 2;
    const int end = VoRound<int>(std::min(to, 1.0) * count);
    for (int i = VoRound<int>(std::max(from, 0.0) * count); i <= end; ++i) {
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
    DrawSegments(drawer, minimum_, maximum_, scale.Faded(32));
    const auto toColor = [&](const Color& color) {
        const auto* own = std::get_if<VoColor>(&color);
        return own ? *own : drawer.GetStyleValue(std::get<VoStdColor>(color));
    };
    for (const Range& range : ranges_) {
        const double first = range.first(), last = range.last();
        const double split = range.split.value_or(last);
        DrawSegments(drawer, first, std::min(last, split), toColor(range.color));
        if (split < last)
            DrawSegments(drawer, std::max(first, split), last, toColor(range.splitColor));
    }
}
