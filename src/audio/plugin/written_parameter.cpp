/*
 * Converts parameter values to the text that people read, and typed text back to values. `GetText`
 * is the basis: the range text, the recognition of names and the limit check in `Read` all compare
 * or assemble its results. The parameter itself is never written, because its text function runs
 * on a copy from `MakeCopy`.
 */
#include "audio/plugin/written_parameter.h"

#include "core/error/exception.h"
#include "core/text/formatter.h"
#include "data/values/typed_number.h"

#include <limits>

// A text function receives a descriptor that it may modify, so it needs a copy that holds the
// value in question.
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
    // A text function takes precedence over the format. With empty input, it only returns the
    // text.
    if (copy.text)
        return copy.text(copy, {});
    switch (copy.kind) {
    case VoParameterKind::kReal:
        return VoFormat(copy.format.IsEmpty() ? VoString("{0}") : copy.format, value);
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
        // Choices are numbered from 0, so three names give the maximum 2.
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
    // Stops before the maximum, whose text follows the "or". A switch has the maximum 1, so only
    // "off" is in the list and "on" comes last.
    for (int i = 0; i < GetMaximum(); ++i)
        names.push_back(GetText(i));
    return VoFormat(VoTranslate("{0} or {1}"), VoJoinStrings(names, ", "), last);
}

std::optional<double> VoWrittenParameter::Understand(const VoString& text) const {
    if (IsNumber() && !parameter_.text)
        return VoReadTyped<double>(text, parameter_.format.IsEmpty() ? VoString("{0}") : parameter_.format);
    if (IsNumber()) {
        // A text function that makes nothing of the text leaves the value alone.
        VoParameterDescriptor copy = MakeCopy(std::numeric_limits<double>::lowest());
        // Reads the marker back instead of using `lowest()` itself, because the copy may hold it
        // in another form, such as an integer.
        const double untouched = copy.GetValue();
        if (!text.IsEmpty())
            copy.text(copy, text);
        return copy.GetValue() != untouched ? std::optional(copy.GetValue()) : std::nullopt;
    }
    // Names are compared as `GetText` shows them, so a switch accepts the translated words.
    for (int i = 0; i <= GetMaximum(); ++i)
        if (VoSameName(text, GetText(i)))
            return i;
    return std::nullopt;
}

// Accepts a value beyond a limit only if its text is the same as that of the limit. If 0.5 is the
// maximum and 0.5004 is also shown as "500 ms", 0.5004 gives 0.5. A value with a different text
// raises.
double VoWrittenParameter::Read(const VoString& typed) const {
    VoString text = typed;
    text.Trim();
    if (const std::optional<double> value = Understand(text)) {
        const double limited = std::clamp(*value, GetMinimum(), GetMaximum());
        const VoString shown = GetText(limited);
        constexpr VoString kWhole = "{0} samples"; // the only unit of whole numbers, which may be left out
        const auto shownNumber = VoReadTyped<double>(shown, kWhole);
        // The text of a limit may stand for a number a little beyond it; whole numbers are exact, unless they are shown
        // as another quantity.
        const bool isExact = parameter_.kind != VoParameterKind::kInteger || !shownNumber ||
                             VoReadTyped<double>(text, kWhole) == shownNumber;
        if (isExact && (limited == *value || GetText(*value) == shown))
            return limited;
    }
    // Reached both by text without a meaning and by values that were refused above.
    VoThrow(VoFormat(VoTranslate("{0} takes {1}, not \"{2}\"."), parameter_.caption, GetRangeText(), text),
            kVoInvalidArgument);
}
