#include "audio/plugin/parameter_formatter.h"

#include "core/error/exception.h"
#include "core/text/formatter.h"
#include "data/values/typed_number.h"

#include <limits>

VoParameterDescriptor VoParameterFormatter::CopyWithValue(double value) const {
    VoParameterDescriptor copy;
    copy.kind = parameter_.kind;
    copy.text = parameter_.text;
    copy.format = parameter_.format;
    // Doesn't copy the current value, because another thread may be writing it.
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

VoString VoParameterFormatter::GetText(double value) const {
    VoParameterDescriptor copy = CopyWithValue(value);
    if (copy.text)
        return copy.text(copy, {});
    switch (copy.kind) {
    case VoParameterKind::kReal:
        return VoFormat(copy.format.IsEmpty() ? VoString("{0}") : copy.format, value);
    case VoParameterKind::kInteger:
        return copy.format.IsEmpty() ? VoString::FromInt64(copy.GetInteger())
                                     : VoFormat(copy.format, copy.GetInteger());
    case VoParameterKind::kChoice:
        return VoString::FromLiteral(copy.values.choice.names[copy.GetClampedInteger()]);
    case VoParameterKind::kSwitch:
        return copy.IsOn() ? VoTranslate("on") : VoTranslate("off");
    default:
        return {};
    }
}

double VoParameterFormatter::GetMinimum() const {
    switch (parameter_.kind) {
    case VoParameterKind::kReal:
        return parameter_.values.real.minimum;
    case VoParameterKind::kInteger:
        return parameter_.values.integer.minimum;
    default:
        return 0.0;
    }
}

double VoParameterFormatter::GetMaximum() const {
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

VoString VoParameterFormatter::GetRangeText() const {
    const VoString last = GetText(GetMaximum());
    if (IsNumber())
        return VoFormat(VoTranslate("{0} to {1}"), GetText(GetMinimum()), last);
    VoStringList names;
    for (int i = 0; i < GetMaximum(); ++i)
        names.push_back(GetText(i));
    return VoFormat(VoTranslate("{0} or {1}"), VoJoinStrings(names, ", "), last);
}

std::optional<double> VoParameterFormatter::TryParse(const VoString& text) const {
    if (IsNumber() && !parameter_.text)
        return VoParseTypedNumber<double>(text,
                                          parameter_.format.IsEmpty() ? VoString("{0}") : parameter_.format);
    if (IsNumber()) {
        // Starts with a value that no valid text gives. If the text is invalid, the text function leaves this
        // value unchanged.
        VoParameterDescriptor copy = CopyWithValue(std::numeric_limits<double>::lowest());
        const double untouched = copy.GetValue();
        if (!text.IsEmpty())
            copy.text(copy, text);
        return copy.GetValue() != untouched ? std::optional(copy.GetValue()) : std::nullopt;
    }
    for (int i = 0; i <= GetMaximum(); ++i)
        if (VoNamesMatch(text, GetText(i)))
            return i;
    return std::nullopt;
}

double VoParameterFormatter::Parse(const VoString& typed) const {
    VoString text = typed;
    text.Trim();
    if (const std::optional<double> value = TryParse(text)) {
        const double clamped = std::clamp(*value, GetMinimum(), GetMaximum());
        const VoString displayText = GetText(clamped);
        // Reads the number from the display text, for example 16 from "16 samples". There is no result if the
        // text has the unit of another quantity, such as "ms".
        constexpr VoString kSamplesPattern = "{0} samples";
        const auto displayedNumber = VoParseTypedNumber<double>(displayText, kSamplesPattern);
        // Accepts a number slightly outside the range if it has the same display text as the limit, because
        // display texts are rounded. If an integer parameter has such a displayed number, the typed number
        // must be equal to it, so that "16.4" isn't accepted as 16.
        const bool isExact = parameter_.kind != VoParameterKind::kInteger || !displayedNumber ||
                             VoParseTypedNumber<double>(text, kSamplesPattern) == displayedNumber;
        if (isExact && (clamped == *value || GetText(*value) == displayText))
            return clamped;
    }
    VoThrow(VoFormat(VoTranslate("{0} takes {1}, not \"{2}\"."), parameter_.caption, GetRangeText(), text),
            kVoInvalidArgument);
}
