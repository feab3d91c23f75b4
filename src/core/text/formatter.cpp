#include "core/text/formatter.h"

#include "core/error/exception.h"

#include <algorithm>

namespace {

/// Reads a decimal number of at most that many units and moves past it.
int ReadNumber(const VoString& pattern, int& index, int mostUnits) {
    int used = 0;
    const auto number = static_cast<int>(pattern.Substring(index, mostUnits).ToInteger64(10, &used));
    index += used;
    return number;
}

} // namespace

int VoReadPlaceholderNumber(const VoString& pattern, int& index) {
    const int number = ReadNumber(pattern, index, 3);
    if (number < 0 || number >= kVoMostPlaceholders)
        VoThrow("Formatting string holds an invalid argument number.");
    return number;
}

void VoReadPlaceholderOptions(const VoString& pattern, int& index, VoPlaceholderOptions& options) {
    while (index < pattern.GetLength()) {
        const char16_t option = pattern[index++];
        switch (option) {
        case u'}':
            return;
        case u'x':
            options.hexadecimal = true;
            break;
        case u'+':
            options.plus = true;
            break;
        case u'.':
            options.precision = std::max(ReadNumber(pattern, index, 2), 0);
            break;
        case u'0':
        case u' ':
            options.fill = option;
            options.width = std::max(ReadNumber(pattern, index, 2), 0);
            break;
        default: // separators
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
    const int number = VoReadPlaceholderNumber(pattern, index);
    count_ = std::max(count_, number + 1);
    Entry& entry = entries_[number];
    entry.position = result_.GetLength();
    for (int i = 0; i < count_; ++i)
        if (Entry& other = entries_[i]; &other != &entry && other.position == entry.position)
            ++entry.order;
    VoReadPlaceholderOptions(pattern, index, entry.options);
}

const VoStringFormatter::Entry& VoStringFormatter::GetNext() const {
    static constexpr Entry kNowhere;
    return current_ < count_ ? entries_[current_] : kNowhere;
}

VoStringFormatter& VoStringFormatter::AddString(const VoString& text) {
    const Entry current = GetNext();
    if (current.position >= 0) {
        result_.Insert(current.position, text);
        for (int i = current_ + 1; i < count_; ++i) {
            Entry& later = entries_[i];
            if (later.position > current.position ||
                (later.position == current.position && later.order > current.order))
                later.position += text.GetLength();
        }
    }
    ++current_;
    return *this;
}

VoStringFormatter& VoStringFormatter::AddInteger(std::int64_t value) {
    const VoPlaceholderOptions& options = GetNext().options;
    const VoString digits =
        VoString::FromInt64(value, options.hexadecimal ? 16 : 10, options.width, options.fill);
    return AddString(options.plus && value >= 0 ? "+" + digits : digits);
}

VoStringFormatter& VoStringFormatter::AddUnsigned(std::uint64_t value) {
    const VoPlaceholderOptions& options = GetNext().options;
    const VoString digits =
        VoString::FromUInt64(value, options.hexadecimal ? 16 : 10, options.width, options.fill);
    return AddString(options.plus ? "+" + digits : digits);
}

VoStringFormatter& VoStringFormatter::AddDouble(double value) {
    const VoPlaceholderOptions& options = GetNext().options;
    VoString digits = VoString::FromDouble(value, options.precision);
    // What rounds to nothing has no sign: "-0.00" would be a riddle.
    const bool isNothing = digits[0] == u'-' && digits.ToDouble() == 0.0;
    if (isNothing)
        digits.Remove(0, 1);
    return AddString(options.plus && (value >= 0 || isNothing) ? "+" + digits : digits);
}
