/*
 * Gives every kind of parameter one interface of type double, although the values lie in different
 * members of a union. `kind` selects the member, so each access must check it first. Values are
 * stored without regard to the parameter's range, and the limits apply only when a getter such as
 * `GetClampedInteger` reads them.
 */
#include "audio/plugin/parameter.h"

#include <limits>

bool VoParameterDescriptor::HasValue() const {
    return kind == VoParameterKind::kHeading ? values.heading.value != nullptr
                                             : kind != VoParameterKind::kNone;
}

double VoParameterDescriptor::GetInitialValue() const {
    switch (kind) {
    case VoParameterKind::kReal:
        return values.real.initial;
    case VoParameterKind::kInteger:
        return values.integer.initial;
    case VoParameterKind::kChoice:
        return values.choice.initial;
    case VoParameterKind::kSwitch:
        return values.onOff.initial;
    default:
        // A heading can have a value, but no initial value. Returns the current value, so that a reset
        // doesn't change it.
        return GetValue();
    }
}

double VoParameterDescriptor::GetValue() const {
    if (!HasValue())
        return 0.0;
    return kind == VoParameterKind::kReal      ? GetReal()
           : kind == VoParameterKind::kHeading ? *values.heading.value
                                               : GetInteger();
}

void VoParameterDescriptor::SetValue(double value) {
    using Limits = std::numeric_limits<std::int32_t>;
    // Casting NaN or a number beyond 32 bits to an integer is undefined, so NaN becomes 0 and 3e9
    // becomes 2147483647 first. The cast then cuts 2.7 to 2.
    const auto integer = static_cast<std::int32_t>(
        value == value ? std::clamp<double>(value, Limits::min(), Limits::max()) : 0.0);
    if (!HasValue())
        return;
    if (kind == VoParameterKind::kReal)
        SetReal(value);
    else if (kind == VoParameterKind::kHeading)
        *values.heading.value = static_cast<signed char>(integer);
    else
        SetInteger(integer);
}

const std::int32_t* VoParameterDescriptor::GetIntegerPointer() const {
    switch (kind) {
    case VoParameterKind::kChoice:
        return &values.choice.current;
    case VoParameterKind::kSwitch:
        return &values.onOff.current;
    default:
        return &values.integer.current;
    }
}

double VoParameterDescriptor::GetLinearGain() const {
    const auto& range = values.real;
    // Dividing decibels by 20 gives the exponent, so -20 dB becomes a gain of 0.1. With a range of
    // -60 to 12, values from -120 to 24 are used as they are.
    return std::pow(10.0, 0.05 * std::clamp(GetFiniteReal(), 2.0 * range.minimum, 2.0 * range.maximum));
}

std::int32_t VoParameterDescriptor::GetClampedInteger() const {
    const std::int32_t value = GetInteger();
    switch (kind) {
    case VoParameterKind::kChoice:
        // An index of 5 with 3 names gives the first choice, not the last.
        return value >= 0 && value < values.choice.count ? value : 0;
    case VoParameterKind::kSwitch:
        return value != 0 ? 1 : 0;
    default:
        return std::clamp(value, values.integer.minimum, values.integer.maximum);
    }
}
