/*
 * Text functions for parameters whose stored number differs from what the user reads, such as a
 * fraction shown in percent. Each one hands a formatter and a parser to `FormatOrParse`, which
 * picks one of them depending on whether there is input. Invalid input must leave the value
 * untouched, because `VoParameterFormatter::TryParse` recognizes it by that.
 */
#include "audio/plugin/parameter_text.h"

#include "audio/plugin/parameter_formatter.h"
#include "core/rounding.h"
#include "core/text/translation.h"
#include "data/values/typed_number.h"
#include "data/values/unit_text.h"

#include <cmath>

namespace {

/// Returns the text of the current value if `input` is empty. Otherwise sets the value from `input`, or
/// leaves it unchanged if `input` is invalid.
template <class Format, class Parse>
VoString FormatOrParse(VoParameterDescriptor& parameter, const VoString& input, Format format, Parse parse) {
    if (input.IsEmpty())
        return format(parameter.GetValue());
    // Rounds for the integer kinds because `SetValue` drops the fraction: 2.6 becomes 3 instead of
    // 2.
    if (const std::optional<double> value = parse(input))
        parameter.SetValue(parameter.kind == VoParameterKind::kReal ? *value : std::round(*value));
    return {};
}

} // namespace

VoString VoParameterTextPercent(VoParameterDescriptor& parameter, const VoString& input) {
    return FormatOrParse(parameter, input, VoFormatPercents, VoParsePercents);
}

VoString VoParameterTextPhase(VoParameterDescriptor& parameter, const VoString& input) {
    constexpr double kPeriod = 360.0;
    return FormatOrParse(parameter, input, VoFormatPercents, [](const VoString& text) {
        const auto fraction = VoParsePercents(text);
        // Degrees are tried only if the text isn't a percentage. "90 degrees" then gives 90 / 360
        // = 0.25.
        const auto degrees = fraction ? std::nullopt : VoParseTypedNumber<double>(text, "{0} degrees");
        return degrees ? std::optional(*degrees / kPeriod) : fraction;
    });
}

VoString VoParameterTextTimeMS(VoParameterDescriptor& parameter, const VoString& input) {
    return FormatOrParse(parameter, input, VoFormatMilliseconds, VoParseMilliseconds);
}

VoString VoParameterTextTimeUnlimited(VoParameterDescriptor& parameter, const VoString& input) {
    constexpr double kUnlimited = 20.0;
    const VoString unlimited = VoTranslate("Unlimited");
    return FormatOrParse(
        parameter, input,
        [&](double seconds) {
            // The value is in seconds, so 0.35 is shown as "350ms", while 20 and above have no
            // number.
            return seconds < kUnlimited
                       ? VoString::FromInt64(VoTruncateWithTolerance(seconds * 1000.0)) + "ms"
                       : unlimited;
        },
        [&](const VoString& text) {
            // The word stands for the top of the parameter's own range, which must be at least 20
            // for the value to read as unlimited again. `GetMaximum` doesn't call the text
            // function, so there is no recursion.
            return VoNamesMatch(text, unlimited) ? VoParameterFormatter(parameter).GetMaximum()
                                                 : VoParseMilliseconds(text);
        });
}

VoString VoParameterTextFrequencyLog(VoParameterDescriptor& parameter, const VoString& input) {
    return FormatOrParse(
        parameter, input, [](double logarithm) { return VoFrequencyLogText(logarithm, " "); },
        VoParseFrequencyLog);
}

VoString VoParameterTextSquaredGain(VoParameterDescriptor& parameter, const VoString& input) {
    // The parameter holds the square root of the gain: a stored 0.5 is shown as a gain of 0.25,
    // and parsing takes the root to get 0.5 back.
    return FormatOrParse(
        parameter, input, [](double root) { return VoVolumeText(root * root); },
        [](const VoString& text) {
            const auto gain = VoParseVolume(text);
            return gain ? std::optional(std::sqrt(*gain)) : std::nullopt;
        });
}
