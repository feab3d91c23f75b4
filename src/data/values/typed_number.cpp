#include "data/values/typed_number.h"

#include "core/rounding.h"
#include "core/text/formatter.h"

#include <algorithm>
#include <cfloat>
#include <string>
#include <string_view>

namespace {

enum class Quantity { kTime, kFrequency, kLevel, kShare, kSamples, kInterval, kAngle };

struct Unit {
    std::string_view name;
    Quantity quantity;
    double size;
};

constexpr Unit kUnits[] = {
    {"ms", Quantity::kTime, 0.001},
    {"milliseconds", Quantity::kTime, 0.001},
    {"s", Quantity::kTime, 1.0},
    {"seconds", Quantity::kTime, 1.0},
    {"minutes", Quantity::kTime, 60.0},
    {"hz", Quantity::kFrequency, 1.0},
    {"hertz", Quantity::kFrequency, 1.0},
    {"khz", Quantity::kFrequency, 1e3},
    {"kilohertz", Quantity::kFrequency, 1e3},
    {"mhz", Quantity::kFrequency, 1e6},
    {"db", Quantity::kLevel, 1.0},
    {"decibels", Quantity::kLevel, 1.0},
    {"%", Quantity::kShare, 1.0},
    {"percent", Quantity::kShare, 1.0},
    {"us", Quantity::kTime, 1e-6},
    {"microseconds", Quantity::kTime, 1e-6},
    {"ns", Quantity::kTime, 1e-9},
    {"nanoseconds", Quantity::kTime, 1e-9},
    {"hours", Quantity::kTime, 3600.0},
    {"samples", Quantity::kSamples, 1.0},
    {"frames", Quantity::kSamples, 1.0},
    {"semitones", Quantity::kInterval, 1.0},
    {"octaves", Quantity::kInterval, 12.0},
    {"cents", Quantity::kInterval, 0.01},
    {"degrees", Quantity::kAngle, 1.0},
};

constexpr std::string_view kDigits = "0123456789";

/// How many characters two texts begin with alike.
std::size_t CountCommon(std::string_view a, std::string_view b) {
    return static_cast<std::size_t>(std::ranges::mismatch(a, b).in1 - a.begin());
}

/// How well a typed unit stands for another: "k" and "khz" for "khz", "sek" for "seconds". 0: not at all.
std::size_t Match(std::string_view typed, std::string_view unit) {
    const std::size_t common = CountCommon(typed, unit);
    return common == typed.size() || common == unit.size() || common >= 2 ? common : 0;
}

/// A name as it stands in the table is that unit alone: "s" doesn't count samples.
const Unit* FindUnit(std::string_view typed, std::optional<Quantity> quantity = std::nullopt) {
    const Unit* best = std::ranges::find(kUnits, typed, &Unit::name);
    if (best != std::end(kUnits))
        return !quantity || best->quantity == *quantity ? best : nullptr;
    best = nullptr;
    for (const Unit& unit : kUnits)
        if ((!quantity || unit.quantity == *quantity) &&
            Match(typed, unit.name) > (best ? Match(typed, best->name) : 0))
            best = &unit;
    return best;
}

/// What a number counts that is followed by `typed`, where `shown` is expected; nothing when they don't fit.
std::optional<double> GetScale(std::string_view typed, std::string_view shown) {
    if (typed == shown || typed.empty())
        return 1.0;
    if (typed.substr(CountCommon(typed, shown)).find_first_of(kDigits) != std::string_view::npos)
        return std::nullopt;
    const Unit* const expected = FindUnit(shown);
    const Unit* const unit = expected ? FindUnit(typed, expected->quantity) : nullptr;
    if (!expected && Match(typed, shown) > 0)
        return 1.0;
    if (unit)
        return unit->size / expected->size;
    return FindUnit(typed) ? std::nullopt : std::optional(1.0);
}

/// In small letters and without blanks; dashes that typographers use are minus signs.
std::string Simplify(const VoString& text) {
    std::string simple;
    for (int i = 0; i < text.GetLength(); ++i) {
        const char16_t unit = text[i];
        const bool isBlank =
            VoIsBlank(unit) || unit == 0xa0 || unit == 0x202f || (unit >= 0x2000 && unit <= 0x200b);
        if (unit == u'−' || unit == u'–')
            simple += '-';
        else if (unit == u'∞')
            simple += "inf";
        else if (unit == u'\u00b5' || unit == u'\u03bc') // the sign and the Greek letter
            simple += 'u';
        else if (unit == u'\u00b0' || unit == u'\u00ba') // that of ordinals lies beside it on some keyboards
            simple += "degrees";
        else if (!isBlank)
            simple += unit < 128 ? static_cast<char>(VoToLower(unit)) : '?';
    }
    return simple;
}

/// Takes what stands there off the beginning of a text.
std::string_view Take(std::string_view& text, std::size_t count) {
    const std::string_view taken = text.substr(0, count);
    text.remove_prefix(taken.size());
    return taken;
}

/// Takes a decimal number, and answers it without marks of thousands and with a point.
std::string TakeDecimal(std::string_view& text) {
    std::string number(Take(text, text.find_first_not_of("0123456789.,")));
    if (number.find_first_of(kDigits) == std::string::npos)
        return {};
    const std::size_t last = number.find_last_of(".,");
    if (last != std::string::npos) {
        const bool isPoint = std::ranges::count(number, number[last]) == 1;
        const std::string fraction = number.substr(last + 1);
        number.resize(last);
        std::erase_if(number, [](char c) { return c == '.' || c == ','; });
        number += (isPoint ? "." : "") + fraction;
    }
    if (text.starts_with('e')) {
        const std::size_t sign = text.size() > 1 && (text[1] == '-' || text[1] == '+') ? 2 : 1;
        const std::size_t end = std::min(text.find_first_not_of(kDigits, sign), text.size());
        if (end > sign)
            number += Take(text, end);
    }
    return number.starts_with('.') ? "0" + number : number;
}

template <class T>
T Convert(const std::string& number, double scale) {
    const double value = std::clamp(VoString::FromNarrow(number).ToDouble() * scale, -DBL_MAX, DBL_MAX);
    if constexpr (std::floating_point<T>)
        return VoNarrow<T>(value);
    else if (scale != 1.0 || number.find_first_of(".e") != std::string::npos || std::abs(value) >= 0x1p63)
        return VoRound<T>(value);
    else
        return VoNarrow<T>(VoString::FromNarrow(number).ToInteger64());
}

} // namespace

template <class T>
requires std::integral<T> || std::floating_point<T> std::optional<T> VoReadTyped(const VoString& text,
                                                                                 const VoString& pattern) {
    const VoStringFormatter shown(pattern);
    const int place = std::max(shown.GetNext().position, 0);
    const std::string before = Simplify(shown.GetResult().Substring(0, place));
    const std::string after = Simplify(shown.GetResult().Substring(place));
    const std::string typed = Simplify(text);
    std::string_view rest = typed;
    Take(rest, CountCommon(rest, before));
    std::string number = rest.starts_with('-') ? "-" : "";
    if (rest.starts_with('-') || rest.starts_with('+'))
        Take(rest, 1);

    if (shown.GetNext().options.hexadecimal && std::integral<T>) {
        int used = 0;
        const std::int64_t value = VoString::FromNarrow(number += rest).ToInteger64(16, &used);
        return used > std::ssize(number) - std::ssize(rest) ? std::optional(VoNarrow<T>(value))
                                                            : std::nullopt;
    }
    for (const std::string_view infinite : {"infinity", "infinite", "inf"})
        if (rest.starts_with(infinite)) {
            Take(rest, infinite.size());
            return GetScale(rest, after) ? std::optional(Convert<T>(number + "1e999", 1.0)) : std::nullopt;
        }
    const std::string digits = TakeDecimal(rest);
    const std::optional<double> scale = GetScale(rest, after);
    return digits.empty() || !scale ? std::nullopt : std::optional(Convert<T>(number + digits, *scale));
}

template std::optional<double> VoReadTyped(const VoString&, const VoString&);
template std::optional<float> VoReadTyped(const VoString&, const VoString&);
template std::optional<std::int16_t> VoReadTyped(const VoString&, const VoString&);
template std::optional<std::int32_t> VoReadTyped(const VoString&, const VoString&);
template std::optional<std::int64_t> VoReadTyped(const VoString&, const VoString&);
