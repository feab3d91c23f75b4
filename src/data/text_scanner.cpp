/*
 * Walks through a pattern and a text side by side and cuts out the values at the placeholders.
 * Each value is stored under its placeholder's number, so `Read` returns it in that order even if
 * the pattern has another one. For "{0}, {1}" and "3, 4", the comma ends the first value, the
 * comma and the space are matched, and "4" becomes the second.
 */
#include "data/text_scanner.h"

#include <algorithm>

VoTextScanner::VoTextScanner(const VoString& pattern, const VoString& text) {
    const int patternEnd = pattern.GetLength();
    const int textEnd = text.GetLength();
    const auto skipWhitespace = [](const VoString& string, int index) {
        while (index < string.GetLength() && VoIsWhitespace(string[index]))
            ++index;
        return index;
    };

    for (int patternIndex = 0, textIndex = 0; patternIndex < patternEnd && textIndex < textEnd;) {
        char16_t expected = pattern[patternIndex++];
        if (expected == u'{' && pattern[patternIndex] != u'{') {
            Field& field = fields_[VoParsePlaceholderNumber(pattern, patternIndex)];
            VoPlaceholderOptions options;
            VoParsePlaceholderOptions(pattern, patternIndex, options);
            field.hexadecimal = options.hexadecimal;
            // The character after the placeholder ends the value, but isn't consumed here; the
            // next pass matches it as ordinary text.
            const char16_t delimiter = pattern[patternIndex];
            const int start = textIndex;
            while (textIndex < textEnd && (VoIsWhitespace(delimiter) ? !VoIsWhitespace(text[textIndex])
                                                                     : text[textIndex] != delimiter))
                ++textIndex;
            field.text = text.Substring(start, textIndex - start);
            // A pattern can repeat a placeholder, so the limit keeps `Read` inside the array.
            count_ = std::min(count_ + 1, kVoMaxPlaceholders);
            continue;
        }
        // A brace escapes the next character. A closing brace at the end of the pattern has no special
        // meaning.
        if ((expected == u'{' || expected == u'}') && patternIndex < patternEnd)
            expected = pattern[patternIndex++];
        if (VoIsWhitespace(expected) ? !VoIsWhitespace(text[textIndex]) : text[textIndex] != expected)
            return;
        ++textIndex;
        // One or more whitespace characters match any other run of them.
        if (VoIsWhitespace(expected)) {
            patternIndex = skipWhitespace(pattern, patternIndex);
            textIndex = skipWhitespace(text, textIndex);
        }
    }
}
