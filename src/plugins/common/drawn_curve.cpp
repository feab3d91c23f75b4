/*
 * Keeps the initial curve beside the drawn one, so that loading can fall back to it.
 */
#include "plugins/common/drawn_curve.h"

#include "data/xml/item.h"

#include <cmath>
#include <utility>

namespace {

constexpr VoString kElement = "graph";

} // namespace

VoDrawnCurve::VoDrawnCurve(const VoEnvelopeData& ranges, std::initializer_list<double> yValues)
    : initial_(ranges) {
    // The end points come first, so that each inner point can be inserted at its index before the
    // last one. With five heights over 0 to 1, the second is at x = 0.25. The list must not be
    // empty.
    initial_.AddEndPoints(*yValues.begin(), *(yValues.end() - 1));
    const auto last = static_cast<std::ptrdiff_t>(yValues.size()) - 1;
    for (std::ptrdiff_t i = 1; i < last; ++i)
        initial_.points.insert(initial_.points.begin() + i,
                               {.x = std::lerp(ranges.xMin, ranges.xMax, static_cast<double>(i) / last),
                                .y = yValues.begin()[i]});
    data_ = initial_;
}

void VoDrawnCurve::Save(VoXMLItem& settings) const {
    data_.Save(settings.RecreateSubItem(kElement));
}

void VoDrawnCurve::Load(const VoXMLItem& settings) {
    VoEnvelopeData loaded = initial_;
    // Without this element, `loaded` remains the initial curve.
    if (const VoXMLItem* graph = settings.FindSubItem(kElement))
        loaded.Load(*graph);
    data_ = loaded.points.size() < 2 ? initial_ : std::move(loaded);
}
