#pragma once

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
};
