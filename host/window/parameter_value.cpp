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
    // Logarithms are shown as what they stand for, which has no sign.
    const bool hasSign =
        minimum < 0 && maximum > 0 && VoWrittenParameter(parameter_).GetText(minimum).StartsWithName("-");
    return hasSign ? std::optional(-minimum / (maximum - minimum)) : std::nullopt;
}

/// Each step is seen: it goes on until another number is shown.
bool VoParameterValue::Step(int count) {
    if (parameter_.kind != VoParameterKind::kReal)
        return Change(parameter_.GetValue() + count);
    constexpr double kStepsOfReals = 2000;
    const auto [minimum, maximum, initial] = GetRange();
    const double step = std::copysign((maximum - minimum) / kStepsOfReals, count);
    const VoWrittenParameter written(parameter_);
    double value = std::clamp(parameter_.GetValue(), minimum, maximum);
    VoString shown = written.GetText(value);
    while (count != 0 && (step > 0 ? value < maximum : value > minimum)) {
        value += step;
        if (VoString text = written.GetText(value); text != shown) {
            shown = std::move(text);
            count += count > 0 ? -1 : 1;
        }
    }
    return Change(value);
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
