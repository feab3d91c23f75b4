#include "audio/plugin/parameter.h"

#include <cmath>
#include <limits>

const std::int32_t* VoParameterDescriptor::FindInteger() const {
    switch (kind) {
    case VoParameterKind::kChoice:
        return &values.choice.current;
    case VoParameterKind::kSwitch:
        return &values.onOff.current;
    default:
        return &values.integer.current;
    }
}

void VoParameterDescriptor::SetValue(double value) {
    using Limits = std::numeric_limits<std::int32_t>;
    if (kind == VoParameterKind::kReal)
        SetReal(value);
    else
        SetInteger(value == value
                       ? static_cast<std::int32_t>(std::clamp<double>(value, Limits::min(), Limits::max()))
                       : 0);
}

double VoParameterDescriptor::GetGain() const {
    const double decibels = GetReal();
    const auto& range = values.real;
    return std::pow(10.0, 0.05 * (decibels == decibels
                                      ? std::clamp(decibels, 2.0 * range.minimum, 2.0 * range.maximum)
                                      : range.initial));
}

std::int32_t VoParameterDescriptor::GetLimitedInteger() const {
    const std::int32_t value = GetInteger();
    switch (kind) {
    case VoParameterKind::kChoice:
        return value >= 0 && value < values.choice.count ? value : 0;
    case VoParameterKind::kSwitch:
        return value != 0 ? 1 : 0;
    default:
        return std::clamp(value, values.integer.minimum, values.integer.maximum);
    }
}
