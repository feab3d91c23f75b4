#pragma once

#include "core/text/string.h"

#include <array>
#include <concepts>

/// The options of a placeholder, which say how its argument is formatted.
struct VoPlaceholderOptions {
    bool hexadecimal = false;
    bool showsPlus = false;
    char16_t fill = u' ';
    int width = 0;
    int precision = 4;
};

/// The maximum number of different placeholders. They have the numbers 0 to 31.
constexpr int kVoMaxPlaceholders = 32;

/// Parses the number of a placeholder at `index`, and advances `index` past it.
int VoParsePlaceholderNumber(const VoString& pattern, int& index);
/// Parses the options of a placeholder at `index`, and advances `index` past the closing "}".
void VoParsePlaceholderOptions(const VoString& pattern, int& index, VoPlaceholderOptions& options);

/// Replaces the numbered placeholders of a pattern:
///
/// - "{0}": the first argument
/// - "{0;.2}": a real number with 2 decimals
/// - "{0:04}": an integer with at least 4 digits
/// - "{0x;02}": a hexadecimal number with at least 2 digits
/// - "{0;+.02}": a real number with 2 decimals that always has a sign
/// - "{{" and "}}": braces
///
/// The separators ";" and ":" have the same meaning.
///
/// Add the arguments in the order of their numbers. Arguments without a placeholder are ignored. If several
/// placeholders have the same number, only the last one is replaced, and the others are removed.
class VoStringFormatter {
public:
    explicit VoStringFormatter(const VoString& pattern);

    VoStringFormatter& AddString(const VoString& text);
    VoStringFormatter& AddInteger(std::int64_t value);
    VoStringFormatter& AddUnsigned(std::uint64_t value);
    VoStringFormatter& AddDouble(double value);

    const VoString& GetResult() const { return result_; }

    struct Entry {
        int position = -1; ///< position of the argument in the result; -1 if there is no placeholder
        int order = 0;     ///< how many placeholders are directly before this one: 1 for "{1}" in "{0}{1}"
        VoPlaceholderOptions options;
    };
    /// Returns the placeholder of the next argument.
    const Entry& GetNextEntry() const;

private:
    void Parse(const VoString& pattern);
    void ParsePlaceholder(const VoString& pattern, int& index);

    std::array<Entry, kVoMaxPlaceholders> entries_;
    VoString result_;
    int placeholderCount_ = 0;
    int nextArgument_ = 0;
};

/// Returns the pattern with its placeholders replaced by the arguments.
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
