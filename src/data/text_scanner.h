#pragma once

#include "core/rounding.h"
#include "core/text/formatter.h"

#include <array>
#include <concepts>

/// Reads values from a text that a `VoStringFormatter` wrote. For example, the pattern "{0}ms" finds 12 in
/// "12ms" and in "12".
///
/// The scan ends where the text doesn't match the pattern. `GetCount` returns the number of values that were
/// found before that. If a placeholder is followed by whitespace or by the end of the pattern, its value ends
/// at the first whitespace. So the pattern "{0}" finds an empty value in " 5", which is read as 0.
class VoTextScanner {
public:
    VoTextScanner(const VoString& pattern, const VoString& text);

    int GetCount() const { return count_; }

    /// Reads the value of the next placeholder, in the order of the placeholders' numbers. If there are no
    /// more placeholders, `value` doesn't change.
    template <class T>
    requires std::integral<T> || std::floating_point<T> VoTextScanner& Read(T& value) {
        if (nextField_ == count_)
            return *this;
        const Field& field = fields_[nextField_++];
        if constexpr (std::integral<T>)
            value = VoClampTo<T>(field.text.ToInteger64(field.hexadecimal ? 16 : 10));
        else
            value = VoClampTo<T>(field.text.ToDouble());
        return *this;
    }

private:
    struct Field {
        VoString text;
        bool hexadecimal = false;
    };

    std::array<Field, kVoMaxPlaceholders> fields_;
    int count_ = 0;
    int nextField_ = 0;
};
