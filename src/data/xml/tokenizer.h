#pragma once

#include "core/encoding/text_reader.h"

#include <array>
#include <memory>
#include <string>
#include <string_view>

/// Returns the text without the whitespace at its ends.
std::u16string_view VoTrimWhitespace(std::u16string_view text);

/// Converts any text to a valid name of an element or attribute. Whitespace and markup characters become "_".
VoString VoToValidXMLName(const VoString& name);
/// Returns whether the library can read an element or attribute that was written with this name. Ignores
/// whitespace at the ends of the name. Also returns true for names that begin with "?", although the library
/// skips such an element as a declaration, and can't read an attribute with the name "?".
bool VoIsValidXMLName(std::u16string_view name);

/// Splits markup into words, delimiters and texts. The caller may change a returned text, which is valid
/// until the next call.
class VoMarkupTokenizer {
public:
    /// Reads markup from a text. Whitespace between tags stays as written.
    explicit VoMarkupTokenizer(const VoString& text);
    /// Reads a document. The encoding is UTF-8 unless the document declares another one. Each run of
    /// whitespace is read as one space.
    explicit VoMarkupTokenizer(VoStream& stream);

    /// Returns the line number of the next character, beginning with 1.
    int GetLineNumber();
    /// Sets the encoding of the rest of the document.
    void SetEncoding(const VoString& name);

    /// Returns whether an operation has reached the end of the input.
    bool IsAtEnd() const { return isAtEnd_; }
    /// Returns the next word. If a delimiter comes next, returns it without consuming it. Returns an empty
    /// text at the end of the input.
    std::u16string& NextToken();
    /// Skips whitespace. If a delimiter follows, consumes and returns it; otherwise returns 0.
    char16_t NextDelimiter();
    char16_t NextNonSpace();
    /// Skips whitespace. If the next character is `c`, consumes it and returns true.
    bool ConsumeIfNext(char16_t c);
    /// Skips whitespace and returns whether a value in single quotes follows. The closing quote must be
    /// followed by whitespace, "/" or ">". Otherwise the apostrophe is part of a word.
    bool IsNextValueSingleQuoted();
    /// Reads text up to the stop character, which is consumed, or up to the end of the input.
    std::u16string& ReadTextUntil(char16_t stop);
    /// Reads text up to the stop character and replaces each run of whitespace by one space. Throws "No
    /// ending delimiter found." if the stop character is missing.
    std::u16string& ReadUntilRequired(char16_t stop);
    /// Reads text up to a character sequence, which is consumed. Removes the whitespace at the ends of the
    /// text.
    std::u16string& ReadUntilSequence(std::u16string_view sequence);

    /// Returns the text as a string. Equal short texts usually share their memory, because documents repeat
    /// many names and values.
    VoString InternString(std::u16string_view text);

private:
    /// Reads more input if necessary. Returns false at the end of the input.
    bool Fill() { return position_ < input_.size() || ReadMoreInput(); }
    /// Reads the next block of the input and appends it to the unread characters.
    bool ReadMoreInput();
    /// Returns whether there was any whitespace.
    bool SkipWhitespace();
    /// Reads characters up to whitespace or the stop character.
    std::u16string_view ReadWord(char16_t stop);
    void AppendWord(std::u16string_view word, bool needsSpace);
    void ReadNormalizedText(char16_t stop);

    std::unique_ptr<VoEncodedTextReader> reader_; ///< null if the input is a text
    std::u16string buffer_;
    /// The part of `buffer_` that can be split into words. It ends after whitespace, after a delimiter or at
    /// the end of the input, so that it never ends within a word.
    std::u16string_view input_;
    std::size_t position_ = 0;
    /// Lines have been counted up to this position in `input_`.
    std::size_t lineCountPosition_ = 0;
    int line_ = 1;
    /// The number of characters at the beginning of `buffer_` that come from earlier blocks of the input.
    std::size_t carriedLength_ = 0;
    bool isAtEnd_ = false;
    std::u16string text_;
    std::array<VoString, 256> internedStrings_; ///< a cache, indexed by hash
    std::u16string viewBuffer_;
};
