#include "host/window/parameter_value.h"

#include <cmath>

VoParameterValue::Range VoParameterValue::GetRange() const {
    const VoParameterValues& values = parameter_.values;
    switch (parameter_.kind) {
    case VoParameterKind::kReal:
        return {values.real.minimum, values.real.maximum, values.real.initial};
    case VoParameterKind::kInteger:
        return {double(values.integer.minimum), double(values.integer.maximum),
                double(values.integer.initial)};
    case VoParameterKind::kChoice:
        return {0, double(values.choice.count - 1), double(values.choice.initial)};
    default:
        return {0, 1, double(values.onOff.initial)};
    }
}

bool VoParameterValue::Change(double value) {
    const auto [minimum, maximum, initial] = GetRange();
    value = value == value ? std::clamp(value, minimum, maximum) : initial;
    const double old = parameter_.GetValue();
    parameter_.SetValue(value);
    return parameter_.GetValue() != old;
}

bool VoParameterValue::Reset() {
    return Change(GetRange().initial);
}

double VoParameterValue::AtPosition(double position) const {
    const auto [minimum, maximum, initial] = GetRange();
    const double value = minimum + position * (maximum - minimum);
    return parameter_.kind == VoParameterKind::kReal ? value : std::round(value);
}

bool VoParameterValue::SetNormalized(double position) {
    return Change(AtPosition(position));
}

double VoParameterValue::GetNormalized() const {
    const auto [minimum, maximum, initial] = GetRange();
    const double value = parameter_.GetValue();
    return maximum > minimum && value == value ? std::clamp((value - minimum) / (maximum - minimum), 0.0, 1.0)
                                               : 0;
}

std::optional<double> VoParameterValue::GetZeroPosition() const {
    const auto [minimum, maximum, initial] = GetRange();
    return minimum < 0 && maximum > 0 ? std::optional(-minimum / (maximum - minimum)) : std::nullopt;
}

bool VoParameterValue::Step(int count) {
    constexpr double kStepsOfReals = 200;
    const auto [minimum, maximum, initial] = GetRange();
    const double step = parameter_.kind == VoParameterKind::kReal ? (maximum - minimum) / kStepsOfReals : 1;
    return Change(parameter_.GetValue() + count * step);
}

bool VoParameterValue::SetDisplayText(const VoString& text) {
    const auto value = VoWrittenParameter(parameter_).Understand(text);
    return value && Change(*value);
}

VoContentDataRef VoParameterValue::GetContentAtPosition(double position) const {
    return VoWrittenParameter(parameter_).GetText(AtPosition(position));
}

int VoParameterValue::GetCount() const {
    return parameter_.kind == VoParameterKind::kChoice ? parameter_.values.choice.count : 0;
}

VoContentDataRef VoParameterValue::GetItemContent(int index) const {
    return VoWrittenParameter(parameter_).GetText(index);
}
