#pragma once

#include "data/xml/item.h"
#include "data/xml/tokenizer.h"

/// Turns markup into elements and texts. Documents and the rich text of the panels are read by it; a subclass
/// says what becomes of them. Both handlers answer true to end the parse.
class VoMLParser : public VoObject {
protected:
    /// Ends without error where the input ends, also with elements still open.
    void Parse(VoMarkupTokenizer& source);

    /// A tag begins.
    virtual void OnTag(VoMarkupTokenizer&) {}
    /// A tag; "<a/>" comes as an opening and a closing one, and what the first call leaves in the list, the
    /// second gets again. The attributes are sorted by name; of a repeated name, the last one stands first.
    virtual bool OnElement(const VoString& name, VoVector<VoAttribute>& attributes, bool isClosing) = 0;
    /// What stands between two tags, as far as there is anything.
    virtual bool OnText(std::u16string_view) { return false; }

private:
    bool ParseText(VoMarkupTokenizer& source);
    bool ParseTag(VoMarkupTokenizer& source);
    bool ParseClosingTag(VoMarkupTokenizer& source);
    /// Answers what closed the tag: ">", "/" or "?".
    char16_t ParseAttributes(VoMarkupTokenizer& source, bool isDeclaration);
    void ParseDeclaration(VoMarkupTokenizer& source);

    VoVector<VoAttribute> attributes_;
};
