/*
 * Parses a pattern into plain text and a table of placeholder positions, then inserts the
 * arguments one after the other. `Parse` builds `result_` without the placeholders and records for
 * each number where its argument belongs. The methods for numbers format a value with the options
 * of the next entry and pass it to `AddString`, which inserts it and shifts the entries behind it.
 */
#include "core/text/formatter.h"

#include "core/error/exception.h"

#include <algorithm>

namespace {

/// Parses a decimal number of at most `maxUnits` characters, and advances `index` past it.
int ParseNumber(const VoString& pattern, int& index, int maxUnits) {
    int used = 0;
    // `Substring` limits how many characters are read. Without a digit or a minus sign, the result
    // is 0 and `index` stays put.
    const auto number = static_cast<int>(pattern.Substring(index, maxUnits).ToInteger64(10, &used));
    index += used;
    return number;
}

} // namespace

int VoParsePlaceholderNumber(const VoString& pattern, int& index) {
    const int number = ParseNumber(pattern, index, 3);
    if (number < 0 || number >= kVoMaxPlaceholders)
        VoThrow("Formatting string holds an invalid argument number.");
    return number;
}

void VoParsePlaceholderOptions(const VoString& pattern, int& index, VoPlaceholderOptions& options) {
    while (index < pattern.GetLength()) {
        const char16_t option = pattern[index++];
        switch (option) {
        case u'}':
            return;
        case u'x':
            options.hexadecimal = true;
            break;
        case u'+':
            options.showsPlus = true;
            break;
        case u'.':
            options.precision = std::max(ParseNumber(pattern, index, 2), 0);
            break;
        case u'0':
        case u' ':
            // The fill character also names the option: in "04", the "0" selects the fill and the
            // "4" is the width.
            options.fill = option;
            options.width = std::max(ParseNumber(pattern, index, 2), 0);
            break;
        default: // separators such as ";" and ":"
            break;
        }
    }
    VoThrow("Formatting string ends in an argument specification.");
}

VoStringFormatter::VoStringFormatter(const VoString& pattern) {
    Parse(pattern);
}

void VoStringFormatter::Parse(const VoString& pattern) {
    std::u16string text;
    const auto flush = [&] {
        result_.Append(text);
        text.clear();
    };
    const int length = pattern.GetLength();
    for (int i = 0; i < length;) {
        const char16_t unit = pattern[i++];
        // A single "{" begins a placeholder, while "{{" goes to the next branch, which keeps one
        // brace. The text so far is flushed first, because `ParsePlaceholder` takes the length of
        // `result_` as the position.
        if (unit == u'{' && pattern[i] != u'{') {
            flush();
            ParsePlaceholder(pattern, i);
        } else if ((unit == u'{' || unit == u'}') && i < length) {
            text += pattern[i++];
        } else {
            text += unit;
        }
    }
    flush();
}

void VoStringFormatter::ParsePlaceholder(const VoString& pattern, int& index) {
    const int number = VoParsePlaceholderNumber(pattern, index);
    placeholderCount_ = std::max(placeholderCount_, number + 1);
    Entry& entry = entries_[number];
    entry.position = result_.GetLength();
    // Counts the placeholders already recorded at the same position. In "{1}{0}" both have
    // position 0; number 1 gets order 0 and number 0 gets order 1.
    for (int i = 0; i < placeholderCount_; ++i)
        if (Entry& other = entries_[i]; &other != &entry && other.position == entry.position)
            ++entry.order;
    VoParsePlaceholderOptions(pattern, index, entry.options);
}

const VoStringFormatter::Entry& VoStringFormatter::GetNextEntry() const {
    static constexpr Entry kNoPlaceholder;
    // Surplus arguments get an entry with position -1, which `AddString` skips.
    return nextArgument_ < placeholderCount_ ? entries_[nextArgument_] : kNoPlaceholder;
}

VoStringFormatter& VoStringFormatter::AddString(const VoString& text) {
    const Entry current = GetNextEntry();
    if (current.position >= 0) {
        result_.Insert(current.position, text);
        for (int i = nextArgument_ + 1; i < placeholderCount_; ++i) {
            Entry& later = entries_[i];
            // For "{0}{1}" and the first argument "ab", placeholder 1 moves from 0 to 2. For
            // "{1}{0}" it stays at 0, since its order is lower, and its argument later lands in
            // front.
            if (later.position > current.position ||
                (later.position == current.position && later.order > current.order))
                later.position += text.GetLength();
        }
    }
    ++nextArgument_;
    return *this;
}

VoStringFormatter& VoStringFormatter::AddInteger(std::int64_t value) {
    const VoPlaceholderOptions& options = GetNextEntry().options;
    const VoString digits =
        VoString::FromInt64(value, options.hexadecimal ? 16 : 10, options.width, options.fill);
    // The plus sign goes before the padding and isn't part of the width: 5 with "{0;+04}" gives
    // "+0005".
    return AddString(options.showsPlus && value >= 0 ? "+" + digits : digits);
}

VoStringFormatter& VoStringFormatter::AddUnsigned(std::uint64_t value) {
    const VoPlaceholderOptions& options = GetNextEntry().options;
    const VoString digits =
        VoString::FromUInt64(value, options.hexadecimal ? 16 : 10, options.width, options.fill);
    return AddString(options.showsPlus ? "+" + digits : digits);
}

VoStringFormatter& VoStringFormatter::AddDouble(double value) {
    const VoPlaceholderOptions& options = GetNextEntry().options;
    VoString digits = VoString::FromDouble(value, options.precision);
    // A negative number that is rounded to zero has no sign: "0.00", not "-0.00".
    const bool isZero = digits[0] == u'-' && digits.ToDouble() == 0.0;
    if (isZero)
        digits.Remove(0, 1);
    // With 2 decimals, -0.001 counts as zero here and can become "+0.00".
    return AddString(options.showsPlus && (value >= 0 || isZero) ? "+" + digits : digits);
}
