#include "data/xml/parser.h"

#include "data/xml/entities.h"
#include "data/xml/limits.h"

#include <algorithm>
#include <functional>

namespace {

void SortAttributes(VoVector<VoAttribute>& attributes) {
    // What the library wrote is in order already.
    if (std::ranges::adjacent_find(attributes, std::not_fn(VoNameLess()), &VoAttribute::name) ==
        attributes.end())
        return;
    std::ranges::reverse(attributes);
    std::ranges::stable_sort(attributes, VoNameLess(), &VoAttribute::name);
}

} // namespace

void VoMLParser::Parse(VoMarkupTokenizer& source) {
    bool isDone = ParseText(source);
    while (!isDone && !source.IsAtEnd()) {
        OnTag(source);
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

bool VoMLParser::ParseText(VoMarkupTokenizer& source) {
    std::u16string& text = source.ReadTextUntil(u'<');
    VoDecodeEntities(text);
    return !text.empty() && OnText(text);
}

bool VoMLParser::ParseTag(VoMarkupTokenizer& source) {
    const VoString name = source.MakeWord(source.NextToken());
    if (name.IsEmpty())
        VoThrowInvalidFile("No element name found.");
    const bool isDeclaration = name[0] == u'?';
    const char16_t end = ParseAttributes(source, isDeclaration);
    SortAttributes(attributes_);
    if (isDeclaration) {
        const auto encoding = std::find_if(attributes_.begin(), attributes_.end(), [](const VoAttribute& a) {
            return VoSameName(a.name, "encoding");
        });
        // ASCII, as some tools call it that write nothing else, is a part of UTF-8.
        if (encoding != attributes_.end() && !VoSameName(encoding->value, "us-ascii") &&
            !VoSameName(encoding->value, "ascii"))
            source.SetEncoding(encoding->value);
        return false;
    }
    if (end == u'/' && OnElement(name, attributes_, false))
        return true;
    return OnElement(name, attributes_, end != u'>');
}

char16_t VoMLParser::ParseAttributes(VoMarkupTokenizer& source, bool isDeclaration) {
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
        VoString name = source.MakeWord(source.NextToken());
        const char16_t delimiter = source.NextDelimiter();
        if (name == "?") {
            if (delimiter != u'>')
                VoThrowInvalidFile("Invalid special element sequence.");
            return u'?';
        }
        if (delimiter != u'=')
            VoThrowInvalidFile("Invalid character found where attribute expected.");
        char16_t quote = source.NextDelimiter();
        if (quote != u'"')
            quote =
                (isDeclaration || source.IsInApostrophes()) && source.SkipCharacter(u'\'') ? u'\'' : u'\0';
        std::u16string& value = quote ? source.ReadUntilRequired(quote) : source.NextToken();
        VoDecodeEntities(value);
        if (attributes_.size() == kVoMostAttributes)
            VoThrowInvalidFile("Too many attributes.");
        attributes_.push_back({std::move(name), source.MakeWord(value)});
    }
}

bool VoMLParser::ParseClosingTag(VoMarkupTokenizer& source) {
    const VoString name = source.MakeWord(source.NextToken());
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
