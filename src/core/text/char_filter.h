#pragma once

#include <cstdint>

/// Which characters may be typed into a field.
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

    /// Bits of the kinds of characters that one of these filters lets in: 1 letters, 2 whole numbers, 4 numbers,
    /// 8 hexadecimal ones, 16 all others.
    static constexpr std::uint8_t GetClasses(Interface filter) {
        return filter == IntegerFilter       ? 2
               : filter == FloatFilter       ? 6
               : filter == AlphaFilter       ? 7
               : filter == IntegerHexaFilter ? 10
                                             : 23;
    }
};
