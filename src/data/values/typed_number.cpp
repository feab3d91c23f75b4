#include "data/values/typed_number.h"

#include "core/rounding.h"
#include "core/text/formatter.h"

#include <algorithm>
#include <cfloat>
#include <string>
#include <string_view>

namespace {

enum class Quantity { kTime, kFrequency, kLevel, kFraction, kSamples, kInterval, kAngle };

struct Unit {
    std::string_view name;
    Quantity quantity;
    double factor;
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
    {"%", Quantity::kFraction, 1.0},
    {"percent", Quantity::kFraction, 1.0},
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

std::size_t GetCommonPrefixLength(std::string_view a, std::string_view b) {
    return static_cast<std::size_t>(std::ranges::mismatch(a, b).in1 - a.begin());
}

/// Returns how many characters of a typed unit match a known unit, or 0 if the typed unit can't mean this
/// unit. "k" and "khz" match "khz", and "sek" matches "seconds".
std::size_t GetUnitMatchLength(std::string_view typedUnit, std::string_view unit) {
    const std::size_t common = GetCommonPrefixLength(typedUnit, unit);
    return common == typedUnit.size() || common == unit.size() || common >= 2 ? common : 0;
}

/// Finds the known unit that matches a typed unit best. The exact name of a unit always means this unit: "s"
/// isn't short for "samples".
const Unit* FindUnit(std::string_view typedUnit, std::optional<Quantity> quantity = std::nullopt) {
    const Unit* best = std::ranges::find(kUnits, typedUnit, &Unit::name);
    if (best != std::end(kUnits))
        return !quantity || best->quantity == *quantity ? best : nullptr;
    best = nullptr;
    for (const Unit& unit : kUnits)
        if ((!quantity || unit.quantity == *quantity) &&
            GetUnitMatchLength(typedUnit, unit.name) > (best ? GetUnitMatchLength(typedUnit, best->name) : 0))
            best = &unit;
    return best;
}

/// Returns the factor that converts a number from the typed unit to the displayed unit: 1000 from "s" to
/// "ms". Unknown words are treated as the displayed unit. Returns nothing if the units measure different
/// quantities.
std::optional<double> GetUnitFactor(std::string_view typedUnit, std::string_view displayedUnit) {
    if (typedUnit == displayedUnit || typedUnit.empty())
        return 1.0;
    if (typedUnit.substr(GetCommonPrefixLength(typedUnit, displayedUnit)).find_first_of(kDigits) !=
        std::string_view::npos)
        return std::nullopt;
    const Unit* const expected = FindUnit(displayedUnit);
    const Unit* const unit = expected ? FindUnit(typedUnit, expected->quantity) : nullptr;
    if (!expected && GetUnitMatchLength(typedUnit, displayedUnit) > 0)
        return 1.0;
    if (unit)
        return unit->factor / expected->factor;
    return FindUnit(typedUnit) ? std::nullopt : std::optional(1.0);
}

/// Returns the ASCII character that a full-width character or a digit of another script stands for. Japanese
/// input methods and, for example, Persian keyboards type such digits. Returns other characters unchanged.
char16_t ToASCII(char16_t codeUnit) {
    if (codeUnit >= 0xff01 && codeUnit <= 0xff5e) // full-width characters
        return static_cast<char16_t>(codeUnit - 0xff01 + u'!');
    // Arabic, Persian, Hindi, Bengali, Thai, Burmese and Khmer
    for (const char16_t zero : {0x660, 0x6f0, 0x966, 0x9e6, 0xe50, 0x1040, 0x17e0})
        if (codeUnit >= zero && codeUnit <= zero + 9)
            return static_cast<char16_t>(codeUnit - zero + u'0');
    if (codeUnit == 0x66b || codeUnit == u'。') // Arabic decimal separator and Japanese full stop
        return u'.';
    return codeUnit == u'ー' ? u'-' : codeUnit; // a Japanese input method types "ー" with the minus key
}

/// Converts a text to lowercase ASCII without whitespace. Typographic dashes become minus signs, and symbols
/// such as "∞" become words.
std::string NormalizeText(const VoString& text) {
    constexpr char16_t kArabicThousandsSeparator = 0x66c, kFullWidthSpace = 0x3000;
    std::string normalized;
    for (int i = 0; i < text.GetLength(); ++i) {
        const char16_t codeUnit = ToASCII(text[i]);
        const bool isWhitespace = VoIsWhitespace(codeUnit) || codeUnit == 0xa0 || codeUnit == 0x202f ||
                                  codeUnit == kArabicThousandsSeparator || codeUnit == kFullWidthSpace ||
                                  (codeUnit >= 0x2000 && codeUnit <= 0x200b);
        if (codeUnit == u'−' || codeUnit == u'–')
            normalized += '-';
        else if (codeUnit == u'∞')
            normalized += "inf";
        else if (codeUnit == u'\u00b5' || codeUnit == u'\u03bc') // micro sign and Greek letter mu
            normalized += 'u';
        else if (codeUnit == u'\u00b0' || codeUnit == u'\u00ba') // degree sign and ordinal indicator
            normalized += "degrees";
        else if (!isWhitespace)
            normalized += codeUnit < 128 ? static_cast<char>(VoToLower(codeUnit)) : '?';
    }
    return normalized;
}

/// Removes the first characters of a text and returns them.
std::string_view TakeFirst(std::string_view& text, std::size_t count) {
    const std::string_view taken = text.substr(0, count);
    text.remove_prefix(taken.size());
    return taken;
}

/// Removes the decimal number at the beginning of a text. Returns it with a decimal point and without
/// thousands separators.
std::string TakeDecimal(std::string_view& text) {
    std::string number(TakeFirst(text, text.find_first_not_of("0123456789.,")));
    if (number.find_first_of(kDigits) == std::string::npos)
        return {};
    const std::size_t lastSeparator = number.find_last_of(".,");
    if (lastSeparator != std::string::npos) {
        const bool isDecimalPoint = std::ranges::count(number, number[lastSeparator]) == 1;
        const std::string fraction = number.substr(lastSeparator + 1);
        number.resize(lastSeparator);
        std::erase_if(number, [](char c) { return c == '.' || c == ','; });
        number += (isDecimalPoint ? "." : "") + fraction;
    }
    if (text.starts_with('e')) {
        const std::size_t sign = text.size() > 1 && (text[1] == '-' || text[1] == '+') ? 2 : 1;
        const std::size_t end = std::min(text.find_first_not_of(kDigits, sign), text.size());
        if (end > sign)
            number += TakeFirst(text, end);
    }
    return number.starts_with('.') ? "0" + number : number;
}

template <class T>
T ConvertTo(const std::string& number, double scale) {
    const double value = std::clamp(VoString::FromNarrow(number).ToDouble() * scale, -DBL_MAX, DBL_MAX);
    if constexpr (std::floating_point<T>)
        return VoClampTo<T>(value);
    else if (scale != 1.0 || number.find_first_of(".e") != std::string::npos || std::abs(value) >= 0x1p63)
        return VoRound<T>(value);
    else
        return VoClampTo<T>(VoString::FromNarrow(number).ToInteger64());
}

} // namespace

template <class T>
requires std::integral<T> || std::floating_point<T> std::optional<T>
VoParseTypedNumber(const VoString& text, const VoString& pattern) {
    const VoStringFormatter formatter(pattern);
    const int numberIndex = std::max(formatter.GetNextEntry().position, 0);
    const std::string prefix = NormalizeText(formatter.GetResult().Substring(0, numberIndex));
    const std::string suffix = NormalizeText(formatter.GetResult().Substring(numberIndex));
    const std::string typed = NormalizeText(text);
    std::string_view remaining = typed;
    TakeFirst(remaining, GetCommonPrefixLength(remaining, prefix));
    std::string number = remaining.starts_with('-') ? "-" : "";
    if (remaining.starts_with('-') || remaining.starts_with('+'))
        TakeFirst(remaining, 1);

    if (formatter.GetNextEntry().options.hexadecimal && std::integral<T>) {
        int parsedLength = 0;
        const std::int64_t value = VoString::FromNarrow(number += remaining).ToInteger64(16, &parsedLength);
        return parsedLength > std::ssize(number) - std::ssize(remaining) ? std::optional(VoClampTo<T>(value))
                                                                         : std::nullopt;
    }
    for (const std::string_view infinityName : {"infinity", "infinite", "inf"})
        if (remaining.starts_with(infinityName)) {
            TakeFirst(remaining, infinityName.size());
            return GetUnitFactor(remaining, suffix) ? std::optional(ConvertTo<T>(number + "1e999", 1.0))
                                                    : std::nullopt;
        }
    const std::string digits = TakeDecimal(remaining);
    const std::optional<double> scale = GetUnitFactor(remaining, suffix);
    return digits.empty() || !scale ? std::nullopt : std::optional(ConvertTo<T>(number + digits, *scale));
}

template std::optional<double> VoParseTypedNumber(const VoString&, const VoString&);
template std::optional<float> VoParseTypedNumber(const VoString&, const VoString&);
template std::optional<std::int16_t> VoParseTypedNumber(const VoString&, const VoString&);
template std::optional<std::int32_t> VoParseTypedNumber(const VoString&, const VoString&);
template std::optional<std::int64_t> VoParseTypedNumber(const VoString&, const VoString&);
