#pragma once

#include "core/text/string.h"

#include <array>
#include <concepts>

/// How a placeholder wants its argument written.
struct VoPlaceholderOptions {
    bool hexadecimal = false;
    bool plus = false;
    char16_t fill = u' ';
    int width = 0;
    int precision = 4;
};

/// Patterns number their placeholders from 0 to 31.
constexpr int kVoMostPlaceholders = 32;

/// Reads the number of the placeholder whose "{" stands before `index`, and moves `index` past it.
int VoReadPlaceholderNumber(const VoString& pattern, int& index);
/// Reads what follows the number, and moves `index` past the closing "}".
void VoReadPlaceholderOptions(const VoString& pattern, int& index, VoPlaceholderOptions& options);

/// Fills a template's numbered placeholders: "{0}", "{0;.2}" (decimals), "{0:04}" (width with leading zeros),
/// "{0x;02}" (hexadecimal), "{0;+.02}" (always a sign). "{{" and "}}" stand for the braces.
///
/// Arguments come in the order of their numbers. One that the template doesn't name is dropped; a number that
/// it names twice counts at its last place only.
class VoStringFormatter {
public:
    explicit VoStringFormatter(const VoString& pattern);

    VoStringFormatter& AddString(const VoString& text);
    VoStringFormatter& AddInteger(std::int64_t value);
    VoStringFormatter& AddUnsigned(std::uint64_t value);
    VoStringFormatter& AddDouble(double value);

    const VoString& GetResult() const { return result_; }

    struct Entry {
        int position = -1; ///< where the argument goes in the result; -1: nowhere
        int order = 0;     ///< placeholders that stood at the same place before this one
        VoPlaceholderOptions options;
    };
    /// For the next argument.
    const Entry& GetNext() const;

private:
    void Parse(const VoString& pattern);
    void ParsePlaceholder(const VoString& pattern, int& index);

    std::array<Entry, kVoMostPlaceholders> entries_;
    VoString result_;
    int count_ = 0;
    int current_ = 0;
};

/// `pattern` with its placeholders filled.
template <class... Arguments>
VoString VoFormat(const VoString& pattern, const Arguments&... arguments) {
    VoStringFormatter formatter(pattern);
    [[maybe_unused]] const auto add = [&](const auto& argument) {
        using Argument = std::decay_t<decltype(argument)>;
        if constexpr (std::floating_point<Argument>)
            formatter.AddDouble(argument);
        else if constexpr (std::signed_integral<Argument>)
            formatter.AddInteger(argument);
        else if constexpr (std::unsigned_integral<Argument>)
            formatter.AddUnsigned(argument);
        else
            formatter.AddString(argument);
    };
    (add(arguments), ...);
    return formatter.GetResult();
}
