#pragma once

#include <cstdint>

/// Functions that decide which characters the user can type into a text field.
struct VoCharFilter {
    using Interface = bool (*)(char16_t unit);

    static constexpr bool AllFilter(char16_t) { return true; }
    static constexpr bool AlphaFilter(char16_t unit) {
        return (unit >= u'A' && unit <= u'Z') || (unit >= u'a' && unit <= u'z') || FloatFilter(unit) ||
               unit == u' ';
    }
    static constexpr bool IntegerFilter(char16_t unit) {
        return (unit >= u'0' && unit <= u'9') || unit == u'-';
    }
    static constexpr bool IntegerHexaFilter(char16_t unit) {
        return (unit >= u'0' && unit <= u'9') || (unit >= u'a' && unit <= u'f') ||
               (unit >= u'A' && unit <= u'F');
    }
    static constexpr bool FloatFilter(char16_t unit) { return IntegerFilter(unit) || unit == u'.'; }

    /// Returns what a filter accepts, as a sum of these values: 1 for letters, 2 for integers, 4 for real
    /// numbers, 8 for hexadecimal numbers, and 16 for all other characters.
    static constexpr std::uint8_t GetClasses(Interface filter) {
        return filter == IntegerFilter       ? 2
               : filter == FloatFilter       ? 6
               : filter == AlphaFilter       ? 7
               : filter == IntegerHexaFilter ? 10
                                             : 23;
    }
};
