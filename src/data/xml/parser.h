#pragma once

#include "data/xml/item.h"
#include "data/xml/tokenizer.h"

/// Parses markup and reports its elements and texts to a derived class. It is used for XML documents and for
/// the rich text of panels. Parsing ends when `OnElement` or `OnText` returns true.
class VoMLParser : public VoObject {
protected:
    /// Parses up to the end of the input. Missing closing tags at the end aren't an error.
    void Parse(VoMarkupTokenizer& source);

    /// Called at the beginning of each tag.
    virtual void OnTagStart(VoMarkupTokenizer&) {}
    /// Called for each opening and closing tag. For "<a/>", it is called twice with the same list of
    /// attributes, so the second call doesn't get attributes that the first call has removed. The list is
    /// sorted by name. If a tag repeats an attribute, the copies are in reverse order.
    virtual bool OnElement(const VoString& name, VoVector<VoAttribute>& attributes, bool isClosing) = 0;
    /// Called for each text outside of tags, unless it is empty.
    virtual bool OnText(std::u16string_view) { return false; }

private:
    bool ParseText(VoMarkupTokenizer& source);
    bool ParseTag(VoMarkupTokenizer& source);
    bool ParseClosingTag(VoMarkupTokenizer& source);
    /// Returns the first character of the tag's end, which is ">", "/>" or "?>".
    char16_t ParseAttributes(VoMarkupTokenizer& source, bool isDeclaration);
    void ParseDeclaration(VoMarkupTokenizer& source);

    VoVector<VoAttribute> attributes_;
};
