#include "audio/plugin/written_parameter.h"

#include "core/error/exception.h"
#include "core/text/formatter.h"

#include <charconv>
#include <cmath>
#include <optional>

namespace {

/// "12.5 ms" in parts.
struct Quantity {
    double number;
    double lastDigit; ///< what a step of it is worth
    std::string unit; ///< in small letters, without blanks
};

std::optional<Quantity> ReadQuantity(const VoString& text) {
    std::string units = text.ToLower().ToNarrow();
    std::erase_if(units, [](char unit) { return unit == ' '; });
    const char* const end = units.data() + units.size();
    const char* start = units.data() + (units.starts_with('+') ? 1 : 0);
    const char* firstDigit = start + (*start == '-' ? 1 : 0);
    firstDigit += *firstDigit == '.' ? 1 : 0;
    if (*firstDigit < '0' || *firstDigit > '9')
        return std::nullopt;
    Quantity quantity{};
    const auto [rest, error] = std::from_chars(start, end, quantity.number, std::chars_format::fixed);
    if (error != std::errc())
        return std::nullopt;
    const char* const point = std::find(start, rest, '.');
    quantity.lastDigit = std::pow(10.0, point == rest ? 0.0 : static_cast<double>(point + 1 - rest));
    quantity.unit.assign(rest, end);
    if (quantity.unit == "khz")
        quantity = {quantity.number * 1000.0, quantity.lastDigit * 1000.0, "hz"};
    return quantity;
}

/// Whether a text says what is shown. Shown numbers may be rounded or cut, whole ones are exact.
bool MeansSame(const VoString& text, const VoString& shown, bool isWhole) {
    const auto written = ReadQuantity(text), read = ReadQuantity(shown);
    if (!written || !read)
        return VoSameName(text, shown);
    constexpr double kRoundingErrors = 1.001;
    return (written->unit.empty() || written->unit == read->unit) &&
           std::abs(written->number - read->number) <= (isWhole ? 0.0 : read->lastDigit * kRoundingErrors);
}

} // namespace

VoParameterDescriptor VoWrittenParameter::MakeCopy(double value) const {
    VoParameterDescriptor copy;
    copy.kind = parameter_.kind;
    copy.text = parameter_.text;
    copy.format = parameter_.format;
    // Without the current value, which others may be writing.
    if (copy.kind == VoParameterKind::kReal)
        copy.values.real = {parameter_.values.real.minimum, parameter_.values.real.maximum,
                            parameter_.values.real.initial, 0.0};
    else if (copy.kind == VoParameterKind::kInteger)
        copy.values.integer = {parameter_.values.integer.minimum, parameter_.values.integer.maximum,
                               parameter_.values.integer.initial, 0};
    else if (copy.kind == VoParameterKind::kChoice)
        copy.values.choice = {parameter_.values.choice.names, parameter_.values.choice.count,
                              parameter_.values.choice.initial, 0};
    copy.SetValue(value);
    return copy;
}

VoString VoWrittenParameter::GetText(double value) const {
    VoParameterDescriptor copy = MakeCopy(value);
    if (copy.text)
        return copy.text(copy, {});
    switch (copy.kind) {
    case VoParameterKind::kReal:
        return copy.format.IsEmpty() ? VoString::FromDouble(value) : VoFormat(copy.format, value);
    case VoParameterKind::kInteger:
        return copy.format.IsEmpty() ? VoString::FromInt64(copy.GetInteger())
                                     : VoFormat(copy.format, copy.GetInteger());
    case VoParameterKind::kChoice:
        return VoString::FromLiteral(copy.values.choice.names[copy.GetLimitedInteger()]);
    case VoParameterKind::kSwitch:
        return copy.IsOn() ? VoTranslate("on") : VoTranslate("off");
    default:
        return {};
    }
}

double VoWrittenParameter::GetMinimum() const {
    switch (parameter_.kind) {
    case VoParameterKind::kReal:
        return parameter_.values.real.minimum;
    case VoParameterKind::kInteger:
        return parameter_.values.integer.minimum;
    default:
        return 0.0;
    }
}

double VoWrittenParameter::GetMaximum() const {
    switch (parameter_.kind) {
    case VoParameterKind::kReal:
        return parameter_.values.real.maximum;
    case VoParameterKind::kInteger:
        return parameter_.values.integer.maximum;
    case VoParameterKind::kChoice:
        return parameter_.values.choice.count - 1;
    default:
        return 1.0;
    }
}

VoString VoWrittenParameter::GetRangeText() const {
    const VoString last = GetText(GetMaximum());
    if (IsNumber())
        return VoFormat(VoTranslate("{0} to {1}"), GetText(GetMinimum()), last);
    VoStringList names;
    for (int i = 0; i < GetMaximum(); ++i)
        names.push_back(GetText(i));
    return VoFormat(VoTranslate("{0} or {1}"), VoJoinStrings(names, ", "), last);
}

double VoWrittenParameter::ReadAnyhow(const VoString& text) const {
    if (IsNumber()) {
        VoParameterDescriptor copy = MakeCopy(0.0);
        if (!copy.text)
            return text.ToDouble();
        copy.text(copy, text);
        return copy.GetValue();
    }
    for (int i = 0; i <= GetMaximum(); ++i)
        if (VoSameName(text, GetText(i)))
            return i;
    return 0.0;
}

double VoWrittenParameter::Read(const VoString& typed) const {
    VoString text = typed;
    text.Trim();
    const double value = text.IsEmpty() ? 0.0 : ReadAnyhow(text);
    const VoString shown = GetText(value);
    const bool isWhole = parameter_.kind == VoParameterKind::kInteger;
    if (IsNumber() ? MeansSame(text, shown, isWhole) : VoSameName(text, shown)) {
        const double limited = std::clamp(value, GetMinimum(), GetMaximum());
        // The text of a limit may stand for a number a little beyond it.
        if (limited == value || GetText(limited) == shown)
            return limited;
    }
    VoThrow(VoFormat(VoTranslate("{0} takes {1}, not \"{2}\"."), parameter_.caption, GetRangeText(), text),
            kVoInvalidArgument);
}
