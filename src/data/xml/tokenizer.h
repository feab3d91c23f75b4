#pragma once

#include "core/encoding/text_reader.h"

#include <array>
#include <memory>
#include <string>
#include <string_view>

/// The text without the white space at its ends.
std::u16string_view VoTrimBlanks(std::u16string_view text);

/// The name of an element or attribute that stands for any name: "_" takes the place of what readers would take
/// for markup.
VoString VoMakeXMLName(const VoString& name);
/// Whether readers find a name again where it stands in markup. They leave out the white space at its ends.
bool VoIsXMLName(std::u16string_view name);

/// Cuts markup into words, delimiters and runs of text. The text that an operation returns is the caller's to
/// change, until the next operation.
class VoMarkupTokenizer {
public:
    /// Over a text. The white space inside its texts stays as written.
    explicit VoMarkupTokenizer(const VoString& text);
    /// Over a document, UTF-8 unless it says otherwise. A run of its white space reads as one blank.
    explicit VoMarkupTokenizer(VoStream& stream);

    /// Of what comes next, from 1.
    int GetLine();
    /// What follows in the document is in that encoding.
    void SetEncoding(const VoString& name);

    /// Whether an operation has met the end of the input.
    bool IsAtEnd() const { return isAtEnd_; }
    /// A word, or a delimiter, which isn't consumed. Empty at the end.
    std::u16string& NextToken();
    /// Consumes and returns the next character behind white space if it is a delimiter, else returns 0.
    char16_t NextDelimiter();
    char16_t NextNonSpace();
    /// Consumes the next character behind white space if it is that one.
    bool SkipCharacter(char16_t c);
    /// Whether the next character behind white space is an apostrophe that opens a value: where the next one stands,
    /// a value may end. A word may begin with one, too.
    bool IsInApostrophes();
    /// Text up to the stop character, which is consumed, or to the end.
    std::u16string& ReadTextUntil(char16_t stop);
    /// The same for quoted values, whose white space always folds. Without a stop character it raises
    /// "No ending delimiter found.".
    std::u16string& ReadUntilRequired(char16_t stop);
    /// Text up to a terminating sequence, without white space at its ends.
    std::u16string& ReadUntilSequence(std::u16string_view sequence);

    /// The text as a string that shares its characters with earlier ones: names and short values repeat all
    /// over a document.
    VoString MakeWord(std::u16string_view text);

private:
    /// Whether there is another character.
    bool Fill() { return position_ < chunk_.size() || ReadChunk(); }
    /// Adds to what wasn't consumed yet.
    bool ReadChunk();
    /// Answers whether there was any.
    bool SkipBlanks();
    /// Characters up to white space or the stop character.
    std::u16string_view ReadRun(char16_t stop);
    void AppendRun(std::u16string_view run, bool afterBlank);
    void ReadFolded(char16_t stop);

    std::unique_ptr<VoEncodedTextReader> reader_; ///< null over a text
    std::u16string buffer_;
    /// The part of the buffer that can be cut: it ends at white space, behind a delimiter or with the input.
    std::u16string_view chunk_;
    std::size_t position_ = 0;
    std::size_t counted_ = 0; ///< how far into the chunk lines have been counted
    int line_ = 1;
    std::size_t carried_ = 0; ///< characters of the buffer that the reader's last piece didn't bring
    bool isAtEnd_ = false;
    std::u16string text_;
    std::array<VoString, 256> words_; ///< the latest ones
    std::u16string space_;
};
