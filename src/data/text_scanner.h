#pragma once

#include "core/rounding.h"
#include "core/text/formatter.h"

#include <array>
#include <concepts>

/// Reads values back out of a text that a `VoStringFormatter` wrote: with "{0} ms" it finds 12 in "12 ms" and
/// in "12".
///
/// Where the text stops following the pattern, the scan ends; the count tells how many placeholders it met. A
/// blank ends what a placeholder takes, so that a text with a leading blank reads as 0.
class VoTextScanner {
public:
    VoTextScanner(const VoString& pattern, const VoString& text);

    int GetCount() const { return count_; }

    /// Reads the next value, in the order of the placeholders' numbers. After the last one `value` keeps what
    /// it holds.
    template <class T>
    requires std::integral<T> || std::floating_point<T> VoTextScanner& Read(T& value) {
        if (current_ == count_)
            return *this;
        const Field& field = fields_[current_++];
        if constexpr (std::integral<T>)
            value = VoNarrow<T>(field.text.ToInteger64(field.hexadecimal ? 16 : 10));
        else
            value = VoNarrow<T>(field.text.ToDouble());
        return *this;
    }

private:
    struct Field {
        VoString text;
        bool hexadecimal = false;
    };

    std::array<Field, kVoMostPlaceholders> fields_;
    int count_ = 0;
    int current_ = 0;
};
