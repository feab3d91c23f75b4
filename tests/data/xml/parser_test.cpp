/*
 * Feeds markup through the tokenizer into a parser that writes down its callbacks, so one string
 * comparison checks their order, names, attributes and text.
 */
#include "data/xml/parser.h"

#include <gtest/gtest.h>

namespace {

/// Records all calls: <name attribute=value> for an opening tag, </name …> for a closing tag, and 'text'.
class RecordingParser : public VoMLParser {
public:
    explicit RecordingParser(const VoString& text) {
        VoMarkupTokenizer source(text);
        // The overrides already apply here, because the base class is complete and calls has been
        // initialized before the constructor's body runs.
        Parse(source);
    }
    std::string calls;

private:
    bool OnElement(const VoString& name, VoVector<VoAttribute>& attributes, bool isClosing) override {
        calls += (isClosing ? "</" : "<") + name.ToUTF8();
        for (const VoAttribute& attribute : attributes)
            calls += ' ' + attribute.name.ToUTF8() + '=' + attribute.value.ToUTF8();
        calls += '>';
        // Returning true stops the parser, which is why the b after <end> is never recorded.
        return name == "end";
    }
    bool OnText(std::u16string_view text) override {
        calls += '\'' + VoString::FromWide(text).ToUTF8() + '\'';
        return false;
    }
};

} // namespace

TEST(MLParser, PassesRichTextAsWritten) {
    EXPECT_EQ(RecordingParser(" a\n  b <b>&lt;</b><img width=1 icon=eye/><![CDATA[ c\n d ]]> <p>").calls,
              "' a\n  b '<b>'<'</b><img icon=eye width=1></img icon=eye width=1>'c\n d'' '<p>");
    EXPECT_EQ(RecordingParser("a<end>b").calls, "'a'<end>");
}
