#include "data/xml/parser.h"

#include "data/xml/entities.h"

#include <algorithm>
#include <functional>

namespace {

constexpr std::size_t kLongestSharedWord = 16;

void SortAttributes(VoVector<VoAttribute>& attributes) {
    const auto isLess = [](const VoAttribute& a, const VoAttribute& b) {
        return VoNameLess()(a.name, b.name);
    };
    // What the library wrote is in order already.
    if (std::adjacent_find(attributes.begin(), attributes.end(), std::not_fn(isLess)) == attributes.end())
        return;
    std::reverse(attributes.begin(), attributes.end());
    std::stable_sort(attributes.begin(), attributes.end(), isLess);
}

} // namespace

void VoMLParser::Parse(VoMarkupTokenizer& source) {
    bool isDone = ParseText(source);
    while (!isDone && !source.IsAtEnd()) {
        switch (source.NextDelimiter()) {
        case u'\0':
            isDone = ParseTag(source);
            break;
        case u'/':
            isDone = ParseClosingTag(source);
            break;
        case u'!':
            ParseDeclaration(source);
            break;
        }
        isDone = isDone || ParseText(source);
    }
}

VoString VoMLParser::MakeWord(std::u16string_view text) {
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

bool VoMLParser::ParseText(VoMarkupTokenizer& source) {
    std::u16string& text = source.ReadTextUntil(u'<');
    VoDecodeEntities(text);
    return !text.empty() && OnText(text);
}

bool VoMLParser::ParseTag(VoMarkupTokenizer& source) {
    const VoString name = MakeWord(source.NextToken());
    if (name.IsEmpty())
        VoThrowInvalidFile("No element name found.");
    const char16_t end = ParseAttributes(source);
    SortAttributes(attributes_);
    if (end == u'/' && OnElement(name, attributes_, false))
        return true;
    if (name[0] != u'?')
        return OnElement(name, attributes_, end != u'>');
    for (const VoAttribute& attribute : attributes_)
        if (VoSameName(attribute.name, "encoding"))
            source.SetEncoding(attribute.value);
    return false;
}

char16_t VoMLParser::ParseAttributes(VoMarkupTokenizer& source) {
    attributes_.clear();
    for (;;) {
        switch (source.NextDelimiter()) {
        case u'\0':
            break;
        case u'>':
            return u'>';
        case u'/':
            if (source.NextDelimiter() != u'>')
                VoThrowInvalidFile("Invalid element finishing sequence.");
            return u'/';
        default:
            VoThrowInvalidFile("Special character found where attribute expected.");
        }
        VoString name = MakeWord(source.NextToken());
        const char16_t delimiter = source.NextDelimiter();
        if (name == "?") {
            if (delimiter != u'>')
                VoThrowInvalidFile("Invalid special element sequence.");
            return u'?';
        }
        if (delimiter != u'=')
            VoThrowInvalidFile("Invalid character found where attribute expected.");
        std::u16string& value =
            source.NextDelimiter() == u'"' ? source.ReadUntilRequired(u'"') : source.NextToken();
        VoDecodeEntities(value);
        attributes_.push_back({std::move(name), MakeWord(value)});
    }
}

bool VoMLParser::ParseClosingTag(VoMarkupTokenizer& source) {
    const VoString name = MakeWord(source.NextToken());
    if (source.NextDelimiter() != u'>')
        VoThrowInvalidFile("Invalid closing element syntax.");
    attributes_.clear();
    return OnElement(name, attributes_, true);
}

void VoMLParser::ParseDeclaration(VoMarkupTokenizer& source) {
    switch (source.NextNonSpace()) {
    case u'-':
        source.ReadUntilSequence(u"-->");
        break;
    case u'[': {
        const bool isText = VoSameName(VoString::FromWide(source.ReadUntilRequired(u'[')), "CDATA");
        const std::u16string& content = source.ReadUntilSequence(u"]]>");
        if (isText && !content.empty())
            OnText(content);
        break;
    }
    default:
        source.ReadUntilRequired(u'>');
    }
}
