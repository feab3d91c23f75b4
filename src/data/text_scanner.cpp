#include "data/text_scanner.h"

#include <algorithm>

VoTextScanner::VoTextScanner(const VoString& pattern, const VoString& text) {
    const int patternEnd = pattern.GetLength();
    const int textEnd = text.GetLength();
    const auto skipBlanks = [](const VoString& string, int index) {
        while (index < string.GetLength() && VoIsBlank(string[index]))
            ++index;
        return index;
    };

    for (int i = 0, at = 0; i < patternEnd && at < textEnd;) {
        char16_t expected = pattern[i++];
        if (expected == u'{' && pattern[i] != u'{') {
            Field& field = fields_[VoReadPlaceholderNumber(pattern, i)];
            VoPlaceholderOptions options;
            VoReadPlaceholderOptions(pattern, i, options);
            field.hexadecimal = options.hexadecimal;
            const char16_t delimiter = pattern[i];
            const int start = at;
            while (at < textEnd && (VoIsBlank(delimiter) ? !VoIsBlank(text[at]) : text[at] != delimiter))
                ++at;
            field.text = text.Substring(start, at - start);
            count_ = std::min(count_ + 1, kVoMostPlaceholders);
            continue;
        }
        // A brace escapes the unit after it; at the end of the pattern it stands for itself.
        if ((expected == u'{' || expected == u'}') && i < patternEnd)
            expected = pattern[i++];
        if (VoIsBlank(expected) ? !VoIsBlank(text[at]) : text[at] != expected)
            return;
        ++at;
        if (VoIsBlank(expected)) {
            i = skipBlanks(pattern, i);
            at = skipBlanks(text, at);
        }
    }
}
