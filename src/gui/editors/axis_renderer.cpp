#include "gui/editors/axis_renderer.h"

#include "core/rounding.h"
#include "core/text/formatter.h"
#include "core/text/translation.h"
#include "gui/content/content_layout.h"

#include <cmath>

namespace {

constexpr int kLeastDecibels = -120;
constexpr int kDecibelStep = 6;

VoString DecibelText(int decibels) {
    return VoFormat("{0} dB", decibels);
}

double ToGain(int decibels) {
    return std::pow(10.0, decibels * 0.05);
}

} // namespace

void VoAxisRenderer::AddMark(double position, const VoString& label) {
    marks_.push_back(
        {position,
         VoContentDataRef({.text = label, .font = VoStdFont::kSmall, .borders = VoContentData::Borders{}})});
}

VoVector<VoPlacedAxisMark> VoAxisRenderer::Layout(VoDrawer& drawer, const VoRect& band, VoAxis axis,
                                                  int gap) const {
    VoVector<VoPlacedAxisMark> shown;
    if (marks_.empty())
        return shown;
    // Distances from the axis' start, which is the band's left or its bottom.
    const VoRange along = VoAlong(band, axis);
    const int last = along.last - along.first;
    int lowest = 0, highest = last;
    const auto show = [&](const VoAxisMark& mark, int pixel, int start, int size) {
        const bool isHorizontal = axis == VoAxis::kHorizontal;
        const VoRange label = isHorizontal ? VoRange{along.first + start, along.first + start + size - 1}
                                           : VoRange{along.last - start - size + 1, along.last - start};
        shown.push_back({&mark, isHorizontal ? along.first + pixel : along.last - pixel,
                         VoMakeRect(axis, label, VoAlong(band, VoAcross(axis)))});
    };
    const auto measure = [&](const VoAxisMark& mark) {
        return VoAlong(VoMeasureContent(*mark.label, drawer), axis);
    };

    std::size_t end = marks_.size(), begin = 0;
    if (std::abs(marks_.back().position - 1) < kVoNothing) {
        const int size = measure(marks_.back());
        show(marks_.back(), last, last - size + 1, size);
        highest = last - size - gap;
        --end;
    }
    int firstSize = 0;
    if (marks_.size() > 1 && std::abs(marks_.front().position) < kVoNothing) {
        begin = 1;
        if (const int size = measure(marks_.front()); lowest <= highest - size) {
            firstSize = size;
            lowest += size + gap;
        }
    }
    for (std::size_t i = end; i > begin; --i) {
        const VoAxisMark& mark = marks_[i - 1];
        const int size = measure(mark);
        const int pixel = static_cast<int>(mark.position * last), start = pixel - size / 2;
        if (start < lowest || start + size - 1 > highest)
            continue;
        show(mark, pixel, start, size);
        highest = start - gap - 1;
    }
    if (firstSize > 0)
        show(marks_.front(), 0, 0, firstSize);
    std::reverse(shown.begin(), shown.end());
    return shown;
}

VoAxisRendererVolumedB::VoAxisRendererVolumedB(int maximum) {
    AddMark(0, VoTranslate("silence"));
    for (int decibels = kLeastDecibels; decibels <= maximum; decibels += kDecibelStep)
        AddMark(std::sqrt(ToGain(decibels) / ToGain(maximum)), DecibelText(decibels));
}

VoAxisRendererVolumedBLinear::VoAxisRendererVolumedBLinear(int maximum) {
    AddMark(0, VoTranslate("silence"));
    for (int decibels = kLeastDecibels; decibels <= maximum; decibels += kDecibelStep)
        AddMark(ToGain(decibels) / ToGain(maximum), DecibelText(decibels));
}

VoAxisRendererVolumedBValues::VoAxisRendererVolumedBValues(int minimum, int maximum, int step) {
    for (int decibels = minimum; decibels <= maximum; decibels += std::max(step, 1))
        AddMark(static_cast<double>(decibels - minimum) / std::max(maximum - minimum, 1),
                DecibelText(decibels));
}

VoAxisRendererFrequencyLog::VoAxisRendererFrequencyLog() {
    constexpr std::pair<int, const char*> kMarks[] = {
        {20, "20"},   {50, "50"},   {100, "100"}, {200, "200"},   {500, "500"},
        {1000, "1k"}, {2000, "2k"}, {5000, "5k"}, {10000, "10k"}, {20000, "20k"},
    };
    for (const auto& [hertz, label] : kMarks)
        AddMark(std::log10(hertz / 20.0) / 3, VoString::FromLiteral(label));
}
