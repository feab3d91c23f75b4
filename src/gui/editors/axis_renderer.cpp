/*
 * Places the labels of an axis without overlaps and defines the marks of several decibel and
 * frequency axes. The constructors of the derived classes convert their units to positions from 0
 * to 1 and store them with `AddMark`. `Layout` then turns the positions into pixels, reserves room
 * at both ends and fills the space between from high to low.
 */
#include "gui/editors/axis_renderer.h"

#include "core/rounding.h"
#include "core/text/formatter.h"
#include "core/text/translation.h"
#include "gui/content/content_layout.h"

#include <cmath>

namespace {

constexpr int kMinDecibels = -120;
constexpr int kDecibelStep = 6;

VoString FormatDecibels(int decibels) {
    return VoFormat("{0} dB", decibels);
}

// Converts to an amplitude factor, where 20 dB are a factor of 10. Example: 0 dB gives 1, and -6
// dB gives about 0.501.
double DecibelsToGain(int decibels) {
    return std::pow(10.0, decibels * 0.05);
}

} // namespace

// Marks must be added in ascending order of position, because `Layout` looks for the ends of the
// axis at the front and the back of `marks_`.
void VoAxisRenderer::AddMark(double position, const VoString& label) {
    marks_.push_back(
        {position,
         VoContentDataRef({.text = label, .font = VoStdFont::kSmall, .borders = VoContentData::Borders{}})});
}

VoVector<VoVisibleAxisMark> VoAxisRenderer::Layout(VoDrawer& drawer, const VoRect& bounds, VoAxis axis,
                                                   int minGap) const {
    VoVector<VoVisibleAxisMark> visibleMarks;
    if (marks_.empty())
        return visibleMarks;
    // All offsets are in pixels from the start of the axis, which is the left or the bottom edge of `bounds`.
    const VoRange axisRange = VoGetComponent(bounds, axis);
    const int lastOffset = axisRange.last - axisRange.first;
    int freeStart = 0, freeEnd = lastOffset;
    // `start` is the offset of the label's lower end. On a vertical axis the offsets are mirrored,
    // since y grows downwards. Example: in rows 0 to 99, a label with start 10 and size 12 covers
    // rows 78 to 89.
    const auto addVisibleMark = [&](const VoAxisMark& mark, int offset, int start, int size) {
        const bool isHorizontal = axis == VoAxis::kHorizontal;
        const VoRange label = isHorizontal
                                  ? VoRange{axisRange.first + start, axisRange.first + start + size - 1}
                                  : VoRange{axisRange.last - start - size + 1, axisRange.last - start};
        visibleMarks.push_back({&mark, isHorizontal ? axisRange.first + offset : axisRange.last - offset,
                                VoMakeRect(axis, label, VoGetComponent(bounds, VoGetOtherAxis(axis)))});
    };
    const auto measureLabel = [&](const VoAxisMark& mark) {
        return VoGetComponent(VoMeasureContent(*mark.label, drawer), axis);
    };

    std::size_t end = marks_.size(), begin = 0;
    // A label at the upper end is aligned with the edge, as centering would push half of it out of
    // `bounds`. Example: with `lastOffset` 199, size 30 and `minGap` 4 it covers 170 to 199, and
    // `freeEnd` becomes 165.
    if (std::abs(marks_.back().position - 1) < kVoNegligible) {
        const int size = measureLabel(marks_.back());
        addVisibleMark(marks_.back(), lastOffset, lastOffset - size + 1, size);
        freeEnd = lastOffset - size - minGap;
        --end;
    }
    int firstLabelSize = 0;
    // Reserves the room for the label at the lower end before the middle labels can take it. The
    // mark itself is added after the loop, so that `visibleMarks` stays in descending order. If
    // its label doesn't fit, the mark is dropped.
    if (marks_.size() > 1 && std::abs(marks_.front().position) < kVoNegligible) {
        begin = 1;
        if (const int size = measureLabel(marks_.front()); freeStart <= freeEnd - size) {
            firstLabelSize = size;
            freeStart += size + minGap;
        }
    }
    for (std::size_t i = end; i > begin; --i) {
        const VoAxisMark& mark = marks_[i - 1];
        const int size = measureLabel(mark);
        // Centers the label on its mark. Example: position 0.5 with `lastOffset` 199 gives offset
        // 99, and size 30 gives the range 84 to 113. With `minGap` 4 the next label must end at 79
        // or below. A label that doesn't fit is skipped, but lower marks still get their chance.
        const int offset = static_cast<int>(mark.position * lastOffset), start = offset - size / 2;
        if (start < freeStart || start + size - 1 > freeEnd)
            continue;
        addVisibleMark(mark, offset, start, size);
        freeEnd = start - minGap - 1;
    }
    if (firstLabelSize > 0)
        addVisibleMark(marks_.front(), 0, 0, firstLabelSize);
    // The marks were collected from the highest to the lowest position, but callers get them in
    // ascending order.
    std::reverse(visibleMarks.begin(), visibleMarks.end());
    return visibleMarks;
}

VoAxisRendererVolumedB::VoAxisRendererVolumedB(int maxDecibels) {
    AddMark(0, VoTranslate("silence"));
    // Dividing by the gain of the maximum puts `maxDecibels` at 1. Example: for a maximum of 0 dB,
    // -12 dB has a gain of 0.251 and the position 0.501. The top mark reaches 1 only if the
    // maximum is a whole number of steps above `kMinDecibels`; for 10 dB the last mark is 6 dB, at
    // about 0.794.
    for (int decibels = kMinDecibels; decibels <= maxDecibels; decibels += kDecibelStep)
        AddMark(std::sqrt(DecibelsToGain(decibels) / DecibelsToGain(maxDecibels)), FormatDecibels(decibels));
}

VoAxisRendererVolumedBLinear::VoAxisRendererVolumedBLinear(int maxDecibels) {
    AddMark(0, VoTranslate("silence"));
    // Without the square root the low levels crowd near 0: for a maximum of 0 dB, -12 dB is at
    // 0.251 instead of 0.501.
    for (int decibels = kMinDecibels; decibels <= maxDecibels; decibels += kDecibelStep)
        AddMark(DecibelsToGain(decibels) / DecibelsToGain(maxDecibels), FormatDecibels(decibels));
}

VoAxisRendererVolumedBValues::VoAxisRendererVolumedBValues(int minDecibels, int maxDecibels, int step) {
    // A step below 1 would keep the loop from ending, so it is raised to 1. The divisor is at
    // least 1 too, so equal limits give a single mark at 0 instead of a division by zero.
    for (int decibels = minDecibels; decibels <= maxDecibels; decibels += std::max(step, 1))
        AddMark(static_cast<double>(decibels - minDecibels) / std::max(maxDecibels - minDecibels, 1),
                FormatDecibels(decibels));
}

VoAxisRendererFrequencyLog::VoAxisRendererFrequencyLog() {
    constexpr std::pair<int, const char*> kMarks[] = {
        {20, "20"},   {50, "50"},   {100, "100"}, {200, "200"},   {500, "500"},
        {1000, "1k"}, {2000, "2k"}, {5000, "5k"}, {10000, "10k"}, {20000, "20k"},
    };
    // From 20 Hz to 20 kHz is a factor of 1000, or three decades, hence the division by 3.
    // Example: 200 Hz is at 1/3 and 20 kHz at 1.
    for (const auto& [hertz, label] : kMarks)
        AddMark(std::log10(hertz / 20.0) / 3, VoString::FromLiteral(label));
}
