#include "host/window/parameter_value.h"

#include <cmath>

namespace {

/// 0.024 becomes 0.025.
double RoundUp(double step) {
    const double unit = std::pow(10, std::floor(std::log10(step)));
    for (const double factor : {1.0, 1.5, 2.0, 2.5, 5.0})
        if (factor * unit > 0.999 * step)
            return factor * unit;
    return 10 * unit;
}

} // namespace

VoParameterValue::Range VoParameterValue::GetRange() const {
    const VoWrittenParameter written(parameter_);
    return {written.GetMinimum(), written.GetMaximum(), parameter_.GetInitial()};
}

bool VoParameterValue::Change(double value) {
    const auto [minimum, maximum, initial] = GetRange();
    value = value == value ? std::clamp(value, minimum, maximum) : initial;
    const double old = parameter_.GetValue();
    parameter_.SetValue(value);
    const bool isOther = parameter_.GetValue() != old;
    hasChanged_ |= isOther;
    return isOther;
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

/// Each step is seen: it goes on until another number is shown. Steps are counted from the initial value, so that
/// it and round numbers can be reached from anywhere.
bool VoParameterValue::Step(int count) {
    if (parameter_.kind != VoParameterKind::kReal)
        return Change(parameter_.GetValue() + count);
    constexpr double kStepsOfReals = 2000, kRounding = 1e-6;
    const auto [minimum, maximum, initial] = GetRange();
    const double step = std::copysign(RoundUp((maximum - minimum) / kStepsOfReals), count);
    const VoWrittenParameter written(parameter_);
    double value = std::clamp(parameter_.GetValue(), minimum, maximum);
    VoString shown = written.GetText(value);
    double place = std::floor((value - initial) / step + kRounding);
    while (count != 0 && (step > 0 ? value < maximum : value > minimum)) {
        value = std::clamp(initial + ++place * step, minimum, maximum);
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
