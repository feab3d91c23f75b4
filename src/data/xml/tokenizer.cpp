/*
 * Cuts a text or a decoded stream into words, delimiters and normalized texts. For a stream, Fill
 * fetches another block when position_ has reached the end of input_; a text is in the buffer from
 * the start. input_ is a view into buffer_, so code that changes the buffer must set the view
 * again. Results are collected in text_, which the next reading call overwrites.
 */
#include "data/xml/tokenizer.h"

#include "core/error/exception.h"
#include "data/xml/limits.h"

#include <algorithm>

namespace {

constexpr std::size_t kMaxInternedLength = 16;

// "?" and the apostrophe aren't delimiters, so they can be part of a word, as in "?xml".
constexpr bool IsDelimiter(char16_t c) {
    return c == u'<' || c == u'>' || c == u'"' || c == u'/' || c == u'!' || c == u'=';
}

[[noreturn]] void ThrowNoEndDelimiter() {
    VoThrowInvalidFile("No ending delimiter found.");
}

} // namespace

std::u16string_view VoTrimWhitespace(std::u16string_view text) {
    while (!text.empty() && VoIsWhitespace(text.front()))
        text.remove_prefix(1);
    while (!text.empty() && VoIsWhitespace(text.back()))
        text.remove_suffix(1);
    return text;
}

VoString VoToValidXMLName(const VoString& name) {
    if (name.IsEmpty())
        return "_";
    std::u16string text = name.ToWide();
    std::ranges::replace_if(
        text, [](char16_t c) { return VoIsWhitespace(c) || IsDelimiter(c) || c == u'?'; }, u'_');
    return VoString::FromWide(text);
}

bool VoIsValidXMLName(std::u16string_view name) {
    name = VoTrimWhitespace(name);
    return !name.empty() &&
           std::ranges::none_of(name, [](char16_t c) { return VoIsWhitespace(c) || IsDelimiter(c); });
}

// buffer_ is declared before input_ and is therefore initialized first, as the view requires.
VoMarkupTokenizer::VoMarkupTokenizer(const VoString& text) : buffer_(text.ToWide()), input_(buffer_) {}

VoMarkupTokenizer::VoMarkupTokenizer(VoStream& stream)
    : reader_(std::make_unique<VoEncodedTextReader>(stream, "utf-8")) {}

int VoMarkupTokenizer::GetLineNumber() {
    const std::u16string_view consumed = input_.substr(lineCountPosition_, position_ - lineCountPosition_);
    line_ += static_cast<int>(std::ranges::count(consumed, u'\n'));
    lineCountPosition_ = position_;
    return line_;
}

void VoMarkupTokenizer::SetEncoding(const VoString& name) {
    if (!reader_)
        return;
    // Decode the unread rest of the latest block again. If `IsNextValueSingleQuoted` has read ahead, there
    // can also be unread characters of earlier blocks. These characters stay unchanged.
    const std::size_t keptLength = std::max(position_, carriedLength_);
    // With position_ at 45 and no carried characters, 45 characters of the block stay and the rest
    // is decoded again. With position_ at 10 and 30 carried characters, the whole latest block is
    // decoded again. input_ then ends at position_, so the next Fill has to fetch the new text.
    reader_->SetEncoding(name, keptLength - carriedLength_);
    buffer_.resize(keptLength);
    input_ = std::u16string_view(buffer_).substr(0, position_);
}

VoString VoMarkupTokenizer::InternString(std::u16string_view text) {
    if (text.size() > kMaxInternedLength)
        return VoString::FromWide(text);
    std::size_t hash = text.size();
    for (const char16_t c : text)
        hash = hash * 31 + c;
    // Each hash has one slot, where a new string replaces the old one. "id" gives (2 * 31 + 105) *
    // 31 + 100 = 5277, which is slot 157. The comparison uses viewBuffer_ because the argument may
    // be a view of text_.
    VoString& interned = internedStrings_[hash % internedStrings_.size()];
    if (interned.IsEmpty() || interned.ToView(viewBuffer_) != text)
        interned = VoString::FromWide(text).ToOwned();
    return interned;
}

bool VoMarkupTokenizer::ReadMoreInput() {
    if (!reader_) {
        isAtEnd_ = true;
        return false;
    }
    // Count the lines of the consumed characters before these are erased.
    GetLineNumber();
    lineCountPosition_ = 0;
    // Remove the consumed characters. Keep the unread characters, because a word may continue in the next
    // block.
    buffer_.erase(0, position_);
    position_ = 0;
    std::size_t end = 0;
    do {
        carriedLength_ = buffer_.size();
        if (carriedLength_ > kVoMaxTextLength)
            ThrowNoEndDelimiter();
        const std::u16string_view newText = reader_->ReadBlock();
        buffer_ += newText;
        end = buffer_.size();
        if (newText.empty())
            break;
        // The last word of a block may be incomplete, so input_ ends before it. With "na" carried
        // over and the block 'me="va', end goes back from 8 to 6, and "va" waits for the next
        // block. If a block has no whitespace or delimiter, the loop reads another one.
        while (end > carriedLength_ && !VoIsWhitespace(buffer_[end - 1]) && !IsDelimiter(buffer_[end - 1]))
            --end;
    } while (end == carriedLength_);
    input_ = std::u16string_view(buffer_).substr(0, end);
    // Characters left at the end of the input are delivered first. The end is reported only when
    // the buffer is empty.
    isAtEnd_ = end == 0;
    return !isAtEnd_;
}

bool VoMarkupTokenizer::SkipWhitespace() {
    std::size_t skipped = 0;
    for (; Fill() && VoIsWhitespace(input_[position_]); ++position_)
        if (++skipped > kVoMaxTextLength) // a device file may contain endless whitespace
            ThrowNoEndDelimiter();
    return skipped > 0;
}

std::u16string& VoMarkupTokenizer::NextToken() {
    text_.clear();
    SkipWhitespace();
    if (!Fill())
        return text_;
    const std::size_t start = position_;
    while (position_ < input_.size() && !VoIsWhitespace(input_[position_]) && !IsDelimiter(input_[position_]))
        ++position_;
    // If the next character is a delimiter, return it as a word, but don't consume it.
    return text_ = input_.substr(start, std::max<std::size_t>(position_ - start, 1));
}

char16_t VoMarkupTokenizer::NextDelimiter() {
    SkipWhitespace();
    return Fill() && IsDelimiter(input_[position_]) ? input_[position_++] : u'\0';
}

bool VoMarkupTokenizer::ConsumeIfNext(char16_t c) {
    SkipWhitespace();
    const bool isNext = Fill() && input_[position_] == c;
    position_ += isNext ? 1 : 0;
    return isNext;
}

bool VoMarkupTokenizer::IsNextValueSingleQuoted() {
    SkipWhitespace();
    if (!Fill() || input_[position_] != u'\'')
        return false;
    // `ReadMoreInput` throws if the unread text exceeds the limit. The search ends at half the limit, so that
    // the next word fits, too.
    constexpr std::size_t kMaxSearchLength = kVoMaxTextLength / 2;
    for (std::size_t searched = 1;;) {
        const std::size_t end = input_.find(u'\'', position_ + searched);
        if (end != input_.npos) {
            // input_ can end with an apostrophe only at the end of the whole input, which counts
            // like whitespace here.
            const char16_t next = end + 1 < input_.size() ? input_[end + 1] : u' ';
            return VoIsWhitespace(next) || next == u'/' || next == u'>';
        }
        // ReadMoreInput moves the unread characters to the front, so this distance from position_
        // stays valid and the search resumes at the new text. An unchanged size means that nothing
        // was added.
        searched = input_.size() - position_;
        if (!reader_ || searched > kMaxSearchLength || !ReadMoreInput() || input_.size() == searched)
            return false;
    }
}

char16_t VoMarkupTokenizer::NextNonSpace() {
    SkipWhitespace();
    return Fill() ? input_[position_++] : u'\0';
}

std::u16string_view VoMarkupTokenizer::ReadWord(char16_t stop) {
    const std::size_t start = position_;
    while (position_ < input_.size() && !VoIsWhitespace(input_[position_]) && input_[position_] != stop)
        ++position_;
    return input_.substr(start, position_ - start);
}

void VoMarkupTokenizer::AppendWord(std::u16string_view word, bool needsSpace) {
    if (text_.size() > kVoMaxTextLength)
        ThrowNoEndDelimiter();
    if (needsSpace)
        text_ += u' ';
    text_ += word;
}

void VoMarkupTokenizer::ReadNormalizedText(char16_t stop) {
    text_.clear();
    for (;;) {
        const bool skippedWhitespace = SkipWhitespace();
        if (!Fill())
            return;
        // Whitespace next to the stop character also becomes one space: "  a  b " gives " a b ".
        // If no whitespace was skipped, the word continues one that was cut at the end of input_,
        // so "x=" and "y" give "x=y".
        AppendWord(ReadWord(stop), skippedWhitespace);
        if (position_ < input_.size() && input_[position_] == stop) {
            ++position_;
            return;
        }
    }
}

std::u16string& VoMarkupTokenizer::ReadTextUntil(char16_t stop) {
    if (reader_) {
        ReadNormalizedText(stop);
    } else {
        const std::size_t end = input_.find(stop, position_);
        // If the stop character is missing, end is npos and the text is the whole rest.
        text_ = input_.substr(position_, end - position_);
        isAtEnd_ = end == input_.npos;
        position_ = isAtEnd_ ? input_.size() : end + 1;
    }
    return text_;
}

std::u16string& VoMarkupTokenizer::ReadUntilRequired(char16_t stop) {
    ReadNormalizedText(stop);
    if (isAtEnd_)
        ThrowNoEndDelimiter();
    return text_;
}

std::u16string& VoMarkupTokenizer::ReadUntilSequence(std::u16string_view sequence) {
    if (!reader_) {
        const std::size_t end = input_.find(sequence, position_);
        if (end == input_.npos)
            ThrowNoEndDelimiter();
        text_ = VoTrimWhitespace(input_.substr(position_, end - position_));
        position_ = end + sequence.size();
        return text_;
    }
    text_.clear();
    for (;;) {
        const bool skippedWhitespace = SkipWhitespace();
        if (!Fill())
            ThrowNoEndDelimiter();
        const std::size_t start = position_;
        // This word ends only at whitespace or at the end of input_, so it may contain markup
        // after the sequence; position_ is therefore set back below. The sequence may contain a
        // delimiter only as its last character, like "-->", because otherwise the end of input_
        // could split it.
        const std::u16string_view word = ReadWord(u'\0');
        const std::size_t found = word.find(sequence);
        // No space is added before the first word or directly before the sequence, so "  a  b -->"
        // gives "a b".
        AppendWord(word.substr(0, found), skippedWhitespace && !text_.empty() && found != 0);
        if (found != std::u16string_view::npos) {
            position_ = start + found + sequence.size();
            return text_;
        }
    }
}
