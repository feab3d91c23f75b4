/*
 * Splits markup into texts and tags and reports them to the virtual functions of a derived class.
 * Parse alternates between the text before a "<" and the tag after it; the first delimiter in the
 * tag selects the function that reads the rest. One attribute list is reused for the tags and
 * passed by reference, so a handler must take what it wants to keep before it returns.
 */
#include "data/xml/parser.h"

#include "data/xml/entities.h"
#include "data/xml/limits.h"

#include <algorithm>
#include <functional>

namespace {

void SortAttributes(VoVector<VoAttribute>& attributes) {
    // Skip the sorting if it isn't necessary. The library writes attributes in sorted order.
    if (std::ranges::adjacent_find(attributes, std::not_fn(VoNameLess()), &VoAttribute::name) ==
        attributes.end())
        return;
    // Equal neighbours also count as unsorted, so repeated names get here. Reversing before the
    // stable sort puts the last copy first: b=1 a=2 b=3 becomes b=3 a=2 b=1 and then a=2 b=3 b=1.
    std::ranges::reverse(attributes);
    std::ranges::stable_sort(attributes, VoNameLess(), &VoAttribute::name);
}

} // namespace

void VoMLParser::Parse(VoMarkupTokenizer& source) {
    bool isDone = ParseText(source);
    while (!isDone && !source.IsAtEnd()) {
        OnTagStart(source);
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
        // Once a handler has returned true, nothing more may be read from the source.
        isDone = isDone || ParseText(source);
    }
}

bool VoMLParser::ParseText(VoMarkupTokenizer& source) {
    std::u16string& text = source.ReadTextUntil(u'<');
    // Decode only after the text has been cut at "<", so that an encoded "<" can't start a tag.
    VoDecodeEntities(text);
    return !text.empty() && OnText(text);
}

bool VoMLParser::ParseTag(VoMarkupTokenizer& source) {
    const VoString name = source.InternString(source.NextToken());
    if (name.IsEmpty())
        VoThrowInvalidFile("No element name found.");
    const bool isDeclaration = name[0] == u'?';
    const char16_t tagEnd = ParseAttributes(source, isDeclaration);
    SortAttributes(attributes_);
    if (isDeclaration) {
        const auto encoding = std::find_if(attributes_.begin(), attributes_.end(), [](const VoAttribute& a) {
            return VoNamesMatch(a.name, "encoding");
        });
        // ASCII is a subset of UTF-8, so the encoding of the tokenizer doesn't have to change.
        if (encoding != attributes_.end() && !VoNamesMatch(encoding->value, "us-ascii") &&
            !VoNamesMatch(encoding->value, "ascii"))
            source.SetEncoding(encoding->value);
        return false;
    }
    // For "<a/>", this opening call is followed by the closing call below. For "<a>", only the
    // call below runs, as an opening one.
    if (tagEnd == u'/' && OnElement(name, attributes_, false))
        return true;
    return OnElement(name, attributes_, tagEnd != u'>');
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
        // At the end of the input, the name is empty and no "=" follows, so an unfinished tag
        // throws instead of looping forever.
        VoString name = source.InternString(source.NextToken());
        const char16_t delimiter = source.NextDelimiter();
        if (name == "?") {
            if (delimiter != u'>')
                VoThrowInvalidFile("Invalid special element sequence.");
            return u'?';
        }
        if (delimiter != u'=')
            VoThrowInvalidFile("Invalid character found where attribute expected.");
        char16_t quote = source.NextDelimiter();
        // An apostrophe isn't a delimiter and needs its own test. In a declaration it counts as a
        // quote without a search, because the closing quote in encoding='x'?> is followed by "?",
        // which IsNextValueSingleQuoted rejects.
        if (quote != u'"')
            quote = (isDeclaration || source.IsNextValueSingleQuoted()) && source.ConsumeIfNext(u'\'')
                        ? u'\''
                        : u'\0';
        std::u16string& value = quote ? source.ReadUntilRequired(quote) : source.NextToken();
        VoDecodeEntities(value);
        if (attributes_.size() == kVoMaxAttributes)
            VoThrowInvalidFile("Too many attributes.");
        attributes_.push_back({std::move(name), source.InternString(value)});
    }
}

bool VoMLParser::ParseClosingTag(VoMarkupTokenizer& source) {
    const VoString name = source.InternString(source.NextToken());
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
        const bool isText = VoNamesMatch(VoString::FromWide(source.ReadUntilRequired(u'[')), "CDATA");
        const std::u16string& content = source.ReadUntilSequence(u"]]>");
        // CDATA content is passed on without decoding entities. Other sections are read to their
        // end and dropped.
        if (isText && !content.empty())
            OnText(content);
        break;
    }
    default:
        source.ReadUntilRequired(u'>');
    }
}
