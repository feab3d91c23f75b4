/*
 * Maps frequencies to logarithmic slider positions and back, and rounds numbers to a grid before
 * limiting them.
 */
#include "data/values/value_kinds.h"

#include "core/rounding.h"

#include <algorithm>
#include <cfloat>

namespace {

double ToLogarithm(double hertz) {
    return std::log10(std::max(hertz, DBL_MIN));
}

} // namespace

double VoValueFrequency::ToPosition(double value) const {
    // Equal limits would divide zero by zero below.
    if (minimum == maximum)
        return 1.0;
    const double low = ToLogarithm(minimum);
    return std::clamp((ToLogarithm(value) - low) / (ToLogarithm(maximum) - low), 0.0, 1.0);
}

double VoValueFrequency::ToValue(double position) const {
    return std::pow(10.0, std::lerp(ToLogarithm(minimum), ToLogarithm(maximum), position));
}

void VoValueStepDouble::Configure(const VoXMLItem& item) {
    VoValueNumber::Configure(item);
    gridStep = item.GetNumber("step", gridStep);
}

void VoValueStepDouble::Clamp() {
    // Rounding comes first, so a limit off the grid can still be reached: with step 0.25 and
    // maximum 0.9, 0.95 becomes 1.0, then 0.9.
    if (gridStep > 0.0)
        SetValue(static_cast<double>(VoRound<std::int64_t>(GetValue() * (1.0 / gridStep))) * gridStep);
    VoValueNumber::Clamp();
}
