#include "data/xml/parser.h"

#include <gtest/gtest.h>

namespace {

/// Notes every call: <name attribute=value> for an opening tag, </name …> for a closing one, 'text'.
class Notes : public VoMLParser {
public:
    explicit Notes(const VoString& text) {
        VoMarkupTokenizer source(text);
        Parse(source);
    }
    std::string notes;

private:
    bool OnElement(const VoString& name, VoVector<VoAttribute>& attributes, bool isClosing) override {
        notes += (isClosing ? "</" : "<") + name.ToUTF8();
        for (const VoAttribute& attribute : attributes)
            notes += ' ' + attribute.name.ToUTF8() + '=' + attribute.value.ToUTF8();
        notes += '>';
        return name == "end";
    }
    bool OnText(std::u16string_view text) override {
        notes += '\'' + VoString::FromWide(text).ToUTF8() + '\'';
        return false;
    }
};

} // namespace

TEST(MLParser, PassesRichTextAsWritten) {
    EXPECT_EQ(Notes(" a\n  b <b>&lt;</b><img width=1 icon=eye/><![CDATA[ c\n d ]]> <p>").notes,
              "' a\n  b '<b>'<'</b><img icon=eye width=1></img icon=eye width=1>'c\n d'' '<p>");
    EXPECT_EQ(Notes("a<end>b").notes, "'a'<end>");
}
