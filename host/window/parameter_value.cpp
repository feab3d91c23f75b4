#include "host/window/parameter_value.h"

#include <cmath>

namespace {

/// Rounds a step size up to a round number. For example, 0.024 becomes 0.025.
double RoundUpToNiceStep(double step) {
    const double unit = std::pow(10, std::floor(std::log10(step)));
    for (const double factor : {1.0, 1.5, 2.0, 2.5, 5.0})
        if (factor * unit > 0.999 * step)
            return factor * unit;
    return 10 * unit;
}

} // namespace

VoParameterValue::Range VoParameterValue::GetRange() const {
    const VoParameterFormatter formatter(parameter_);
    return {formatter.GetMinimum(), formatter.GetMaximum(), parameter_.GetInitialValue()};
}

bool VoParameterValue::SetClamped(double value) {
    const auto [minimum, maximum, initial] = GetRange();
    value = value == value ? std::clamp(value, minimum, maximum) : initial;
    const double oldValue = parameter_.GetValue();
    parameter_.SetValue(value);
    const bool isChanged = parameter_.GetValue() != oldValue;
    hasChanged_ |= isChanged;
    return isChanged;
}

bool VoParameterValue::Reset() {
    return SetClamped(GetRange().initial);
}

double VoParameterValue::GetValueAtPosition(double position) const {
    const auto [minimum, maximum, initial] = GetRange();
    const double value = minimum + position * (maximum - minimum);
    return parameter_.kind == VoParameterKind::kReal ? value : std::round(value);
}

bool VoParameterValue::SetNormalized(double position) {
    return SetClamped(GetValueAtPosition(position));
}

double VoParameterValue::GetNormalized() const {
    const auto [minimum, maximum, initial] = GetRange();
    const double value = parameter_.GetValue();
    return maximum > minimum && value == value ? std::clamp((value - minimum) / (maximum - minimum), 0.0, 1.0)
                                               : 0;
}

std::optional<double> VoParameterValue::GetZeroPosition() const {
    const auto [minimum, maximum, initial] = GetRange();
    // Checks the sign in the displayed text, not in the value. Some parameters contain a logarithm, which may
    // be negative although the displayed number never is.
    const bool hasSign =
        minimum < 0 && maximum > 0 && VoParameterFormatter(parameter_).GetText(minimum).StartsWithName("-");
    return hasSign ? std::optional(-minimum / (maximum - minimum)) : std::nullopt;
}

/// Changes the value by `count` steps. For a real number, each step changes the displayed text, so that the
/// user sees it. The steps are counted from the initial value, so that the user can always return to it.
bool VoParameterValue::Step(int count) {
    if (parameter_.kind != VoParameterKind::kReal)
        return SetClamped(parameter_.GetValue() + count);
    constexpr double kRealStepCount = 2000, kRounding = 1e-6;
    const auto [minimum, maximum, initial] = GetRange();
    const double step = std::copysign(RoundUpToNiceStep((maximum - minimum) / kRealStepCount), count);
    const VoParameterFormatter formatter(parameter_);
    double value = std::clamp(parameter_.GetValue(), minimum, maximum);
    VoString displayText = formatter.GetText(value);
    double stepIndex = std::floor((value - initial) / step + kRounding);
    while (count != 0 && (step > 0 ? value < maximum : value > minimum)) {
        value = std::clamp(initial + ++stepIndex * step, minimum, maximum);
        if (VoString text = formatter.GetText(value); text != displayText) {
            displayText = std::move(text);
            count += count > 0 ? -1 : 1;
        }
    }
    return SetClamped(value);
}

bool VoParameterValue::SetDisplayText(const VoString& text) {
    const auto value = VoParameterFormatter(parameter_).TryParse(text);
    return value && SetClamped(*value);
}

VoContentDataRef VoParameterValue::GetContentAtPosition(double position) const {
    return VoParameterFormatter(parameter_).GetText(GetValueAtPosition(position));
}

int VoParameterValue::GetCount() const {
    return parameter_.kind == VoParameterKind::kChoice ? parameter_.values.choice.count : 0;
}

VoContentDataRef VoParameterValue::GetItemContent(int index) const {
    return VoParameterFormatter(parameter_).GetText(index);
}
