#include "core/text/formatter.h"

#include "core/error/exception.h"

#include <algorithm>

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
    for (int i = 0; i < length; ++i) {
        const char16_t unit = pattern[i];
        if (unit == u'{' && pattern[i + 1] != u'{') {
            flush();
            i = ParsePlaceholder(pattern, i + 1);
        } else if ((unit == u'{' || unit == u'}') && i + 1 < length) {
            text += pattern[++i];
        } else {
            text += unit;
        }
    }
    flush();
}

/// Reads the placeholder whose number begins at `index`; answers the index of its "}".
int VoStringFormatter::ParsePlaceholder(const VoString& pattern, int index) {
    const auto readNumber = [&](int mostDigits) {
        int used = 0;
        const auto number = static_cast<int>(pattern.Substring(index, mostDigits).ToInteger64(10, &used));
        index += used;
        return number;
    };
    const int number = readNumber(3);
    if (number < 0 || number >= kMostArguments)
        VoThrow("Formatting string holds an invalid argument number.");
    count_ = std::max(count_, number + 1);
    Entry& entry = entries_[static_cast<std::size_t>(number)];
    entry.position = result_.GetLength();
    for (int i = 0; i < count_; ++i)
        if (Entry& other = entries_[static_cast<std::size_t>(i)];
            &other != &entry && other.position == entry.position)
            ++entry.order;

    while (index < pattern.GetLength()) {
        const char16_t option = pattern[index++];
        switch (option) {
        case u'}':
            return index - 1;
        case u'x':
            entry.hexadecimal = true;
            break;
        case u'+':
            entry.plus = true;
            break;
        case u'.':
            entry.precision = std::max(readNumber(2), 0);
            break;
        case u'0':
        case u' ':
            entry.fill = option;
            entry.width = std::max(readNumber(2), 0);
            break;
        default: // separators
            break;
        }
    }
    VoThrow("Formatting string ends in an argument specification.");
}

const VoStringFormatter::Entry& VoStringFormatter::GetCurrent() const {
    static constexpr Entry kNowhere;
    return current_ < count_ ? entries_[static_cast<std::size_t>(current_)] : kNowhere;
}

VoStringFormatter& VoStringFormatter::AddString(const VoString& text) {
    const Entry current = GetCurrent();
    if (current.position >= 0) {
        result_.Insert(current.position, text);
        for (int i = current_ + 1; i < count_; ++i) {
            Entry& later = entries_[static_cast<std::size_t>(i)];
            if (later.position > current.position ||
                (later.position == current.position && later.order > current.order))
                later.position += text.GetLength();
        }
    }
    ++current_;
    return *this;
}

VoStringFormatter& VoStringFormatter::AddInteger(std::int64_t value) {
    const Entry& entry = GetCurrent();
    const VoString digits = VoString::FromInt64(value, entry.hexadecimal ? 16 : 10, entry.width, entry.fill);
    return AddString(entry.plus && value >= 0 ? "+" + digits : digits);
}

VoStringFormatter& VoStringFormatter::AddUnsigned(std::uint64_t value) {
    const Entry& entry = GetCurrent();
    const VoString digits = VoString::FromUInt64(value, entry.hexadecimal ? 16 : 10, entry.width, entry.fill);
    return AddString(entry.plus ? "+" + digits : digits);
}

VoStringFormatter& VoStringFormatter::AddDouble(double value) {
    const Entry& entry = GetCurrent();
    const VoString digits = VoString::FromDouble(value, entry.precision);
    return AddString(entry.plus && value >= 0 ? "+" + digits : digits);
}
