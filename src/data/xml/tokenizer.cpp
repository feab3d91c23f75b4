#include "data/xml/tokenizer.h"

#include "core/error/exception.h"
#include "data/xml/limits.h"

#include <algorithm>

namespace {

constexpr std::size_t kLongestSharedWord = 16;

constexpr bool IsDelimiter(char16_t c) {
    return c == u'<' || c == u'>' || c == u'"' || c == u'/' || c == u'!' || c == u'=';
}

[[noreturn]] void ThrowNoEnd() {
    VoThrowInvalidFile("No ending delimiter found.");
}

} // namespace

std::u16string_view VoTrimBlanks(std::u16string_view text) {
    while (!text.empty() && VoIsBlank(text.front()))
        text.remove_prefix(1);
    while (!text.empty() && VoIsBlank(text.back()))
        text.remove_suffix(1);
    return text;
}

VoString VoMakeXMLName(const VoString& name) {
    if (name.IsEmpty())
        return "_";
    std::u16string text = name.ToWide();
    std::ranges::replace_if(
        text, [](char16_t c) { return VoIsBlank(c) || IsDelimiter(c) || c == u'?'; }, u'_');
    return VoString::FromWide(text);
}

bool VoIsXMLName(std::u16string_view name) {
    name = VoTrimBlanks(name);
    return !name.empty() &&
           std::ranges::none_of(name, [](char16_t c) { return VoIsBlank(c) || IsDelimiter(c); });
}

VoMarkupTokenizer::VoMarkupTokenizer(const VoString& text) : buffer_(text.ToWide()), chunk_(buffer_) {}

VoMarkupTokenizer::VoMarkupTokenizer(VoStream& stream)
    : reader_(std::make_unique<VoEncodedTextReader>(stream, "utf-8")) {}

int VoMarkupTokenizer::GetLine() {
    const std::u16string_view passed = chunk_.substr(counted_, position_ - counted_);
    line_ += static_cast<int>(std::ranges::count(passed, u'\n'));
    counted_ = position_;
    return line_;
}

void VoMarkupTokenizer::SetEncoding(const VoString& name) {
    if (!reader_)
        return;
    // What was read ahead in search of an apostrophe stays as it is.
    const std::size_t known = std::max(position_, carried_);
    reader_->SetEncoding(name, known - carried_);
    buffer_.resize(known);
    chunk_ = std::u16string_view(buffer_).substr(0, position_);
}

VoString VoMarkupTokenizer::MakeWord(std::u16string_view text) {
    if (text.size() > kLongestSharedWord)
        return VoString::FromWide(text);
    std::size_t hash = text.size();
    for (const char16_t c : text)
        hash = hash * 31 + c;
    VoString& word = words_[hash % words_.size()];
    if (word.IsEmpty() || word.ToView(space_) != text)
        word = VoString::FromWide(text).ToOwned();
    return word;
}

bool VoMarkupTokenizer::ReadChunk() {
    if (!reader_) {
        isAtEnd_ = true;
        return false;
    }
    GetLine();
    counted_ = 0;
    // A word that was cut goes on with the next piece.
    buffer_.erase(0, position_);
    position_ = 0;
    std::size_t end = 0;
    do {
        carried_ = buffer_.size();
        if (carried_ > kVoLongestText)
            ThrowNoEnd();
        const std::u16string_view piece = reader_->ReadPiece();
        buffer_ += piece;
        end = buffer_.size();
        if (piece.empty())
            break;
        while (end > carried_ && !VoIsBlank(buffer_[end - 1]) && !IsDelimiter(buffer_[end - 1]))
            --end;
    } while (end == carried_);
    chunk_ = std::u16string_view(buffer_).substr(0, end);
    isAtEnd_ = end == 0;
    return !isAtEnd_;
}

bool VoMarkupTokenizer::SkipBlanks() {
    std::size_t skipped = 0;
    for (; Fill() && VoIsBlank(chunk_[position_]); ++position_)
        if (++skipped > kVoLongestText) // a device may have nothing else
            ThrowNoEnd();
    return skipped > 0;
}

std::u16string& VoMarkupTokenizer::NextToken() {
    text_.clear();
    SkipBlanks();
    if (!Fill())
        return text_;
    const std::size_t start = position_;
    while (position_ < chunk_.size() && !VoIsBlank(chunk_[position_]) && !IsDelimiter(chunk_[position_]))
        ++position_;
    // A delimiter is a word of its own, but stays.
    return text_ = chunk_.substr(start, std::max<std::size_t>(position_ - start, 1));
}

char16_t VoMarkupTokenizer::NextDelimiter() {
    SkipBlanks();
    return Fill() && IsDelimiter(chunk_[position_]) ? chunk_[position_++] : u'\0';
}

bool VoMarkupTokenizer::SkipCharacter(char16_t c) {
    SkipBlanks();
    const bool isNext = Fill() && chunk_[position_] == c;
    position_ += isNext ? 1 : 0;
    return isNext;
}

bool VoMarkupTokenizer::IsInApostrophes() {
    SkipBlanks();
    if (!Fill() || chunk_[position_] != u'\'')
        return false;
    constexpr std::size_t kFarthest = kVoLongestText / 2; // leaves room for a word that begins there
    for (std::size_t searched = 1;;) {
        const std::size_t end = chunk_.find(u'\'', position_ + searched);
        if (end != chunk_.npos) {
            const char16_t next = end + 1 < chunk_.size() ? chunk_[end + 1] : u' ';
            return VoIsBlank(next) || next == u'/' || next == u'>';
        }
        searched = chunk_.size() - position_;
        if (!reader_ || searched > kFarthest || !ReadChunk() || chunk_.size() == searched)
            return false;
    }
}

char16_t VoMarkupTokenizer::NextNonSpace() {
    SkipBlanks();
    return Fill() ? chunk_[position_++] : u'\0';
}

std::u16string_view VoMarkupTokenizer::ReadRun(char16_t stop) {
    const std::size_t start = position_;
    while (position_ < chunk_.size() && !VoIsBlank(chunk_[position_]) && chunk_[position_] != stop)
        ++position_;
    return chunk_.substr(start, position_ - start);
}

void VoMarkupTokenizer::AppendRun(std::u16string_view run, bool afterBlank) {
    if (text_.size() > kVoLongestText)
        ThrowNoEnd();
    if (afterBlank)
        text_ += u' ';
    text_ += run;
}

void VoMarkupTokenizer::ReadFolded(char16_t stop) {
    text_.clear();
    for (;;) {
        const bool afterBlank = SkipBlanks();
        if (!Fill())
            return;
        AppendRun(ReadRun(stop), afterBlank);
        if (position_ < chunk_.size() && chunk_[position_] == stop) {
            ++position_;
            return;
        }
    }
}

std::u16string& VoMarkupTokenizer::ReadTextUntil(char16_t stop) {
    if (reader_) {
        ReadFolded(stop);
    } else {
        const std::size_t end = chunk_.find(stop, position_);
        text_ = chunk_.substr(position_, end - position_);
        isAtEnd_ = end == chunk_.npos;
        position_ = isAtEnd_ ? chunk_.size() : end + 1;
    }
    return text_;
}

std::u16string& VoMarkupTokenizer::ReadUntilRequired(char16_t stop) {
    ReadFolded(stop);
    if (isAtEnd_)
        ThrowNoEnd();
    return text_;
}

std::u16string& VoMarkupTokenizer::ReadUntilSequence(std::u16string_view sequence) {
    if (!reader_) {
        const std::size_t end = chunk_.find(sequence, position_);
        if (end == chunk_.npos)
            ThrowNoEnd();
        text_ = VoTrimBlanks(chunk_.substr(position_, end - position_));
        position_ = end + sequence.size();
        return text_;
    }
    text_.clear();
    for (;;) {
        const bool afterBlank = SkipBlanks();
        if (!Fill())
            ThrowNoEnd();
        const std::size_t start = position_;
        const std::u16string_view word = ReadRun(u'\0');
        const std::size_t found = word.find(sequence);
        AppendRun(word.substr(0, found), afterBlank && !text_.empty() && found != 0);
        if (found != std::u16string_view::npos) {
            position_ = start + found + sequence.size();
            return text_;
        }
    }
}
