#include "audio/plugin/parameter_text.h"

#include "audio/plugin/written_parameter.h"
#include "core/rounding.h"
#include "core/text/translation.h"
#include "data/values/typed_number.h"
#include "data/values/unit_text.h"

#include <cmath>

namespace {

/// Shows the current value, or reads the input into it, unless that means nothing.
template <class Show, class Parse>
VoString ShowOrParse(VoParameterDescriptor& parameter, const VoString& input, Show show, Parse parse) {
    if (input.IsEmpty())
        return show(parameter.GetValue());
    if (const std::optional<double> value = parse(input))
        parameter.SetValue(parameter.kind == VoParameterKind::kReal ? *value : std::round(*value));
    return {};
}

} // namespace

VoString VoParameterTextPercent(VoParameterDescriptor& parameter, const VoString& input) {
    return ShowOrParse(parameter, input, VoPrecisePercentsText, VoParsePercents);
}

VoString VoParameterTextPhase(VoParameterDescriptor& parameter, const VoString& input) {
    constexpr double kPeriod = 360.0;
    return ShowOrParse(parameter, input, VoPrecisePercentsText, [](const VoString& text) {
        const auto share = VoParsePercents(text);
        const auto degrees = share ? std::nullopt : VoReadTyped<double>(text, "{0} degrees");
        return degrees ? std::optional(*degrees / kPeriod) : share;
    });
}

VoString VoParameterTextTimeMS(VoParameterDescriptor& parameter, const VoString& input) {
    return ShowOrParse(parameter, input, VoPreciseMillisecondsText, VoParseMilliseconds);
}

VoString VoParameterTextTimeUnlimited(VoParameterDescriptor& parameter, const VoString& input) {
    constexpr double kUnlimited = 20.0;
    const VoString unlimited = VoTranslate("Unlimited");
    return ShowOrParse(
        parameter, input,
        [&](double seconds) {
            return seconds < kUnlimited ? VoString::FromInt64(VoCutToWhole(seconds * 1000.0)) + "ms"
                                        : unlimited;
        },
        [&](const VoString& text) {
            return VoSameName(text, unlimited) ? VoWrittenParameter(parameter).GetMaximum()
                                               : VoParseMilliseconds(text);
        });
}

VoString VoParameterTextFrequencyLog(VoParameterDescriptor& parameter, const VoString& input) {
    return ShowOrParse(
        parameter, input, [](double logarithm) { return VoFrequencyLogText(logarithm, " "); },
        VoParseFrequencyLog);
}

VoString VoParameterTextSquaredGain(VoParameterDescriptor& parameter, const VoString& input) {
    return ShowOrParse(
        parameter, input, [](double root) { return VoVolumeText(root * root); },
        [](const VoString& text) {
            const auto gain = VoParseVolume(text);
            return gain ? std::optional(std::sqrt(*gain)) : std::nullopt;
        });
}
