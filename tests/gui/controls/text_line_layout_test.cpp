#include "gui/controls/text_line_layout.h"

#include "host/look/plain_style.h"

#include <gtest/gtest.h>

namespace {

constexpr int kCharacterWidth = 8; // pixels

class LineLayout : public testing::Test {
protected:
    /// Returns the lines, each followed by a vertical bar.
    std::string BreakLines(const VoString& text, std::optional<int> characters) {
        lines.BreakIntoLines(text, font,
                             characters ? std::optional(*characters * kCharacterWidth) : std::nullopt);
        std::string result;
        for (int i = 0; i < lines.GetLineCount(); ++i)
            result += text.Substring(lines[i].first, lines[i].end - lines[i].first).ToUTF8() + "|";
        return result;
    }

    VoHostPlainStyle style;
    const VoFont& font = style.GetFont(VoStdFont::kNormal, nullptr, 0);
    VoTextLineLayout lines;
};

} // namespace

TEST_F(LineLayout, BreaksBetweenWords) {
    struct Case {
        VoString text;
        std::optional<int> width;
        const char* lines;
    };
    const Case cases[] = {
        {"", 5, "|"},
        {"abc\n", 5, "abc||"},
        {"\n\na", 5, "||a|"},
        {"ab cd ef", 5, "ab cd|ef|"},
        {"ab cd ef", std::nullopt, "ab cd ef|"},
        {"ab cd\nef", std::nullopt, "ab cd|ef|"},
        {"abcdefg", 3, "abc|def|g|"}, // a long word is split
        {"abcdefg hi", 3, "abc|def|g|hi|"},
        {"abc", 0, "a|b|c|"},
        {"abc ", 3, "abc |"}, // the last line keeps the space at its end
    };
    for (const Case& c : cases)
        EXPECT_EQ(BreakLines(c.text, c.width), c.lines) << c.text.ToUTF8();
}

TEST_F(LineLayout, FindsTheLineOfTheCaret) {
    BreakLines("ab cd\nefghijk\n", 5); // the lines: ab cd|efghi|jk||
    struct Case {
        int cursor;
        int line;
    };
    for (const Case& c : {Case{0, 0}, {5, 0}, {6, 1}, {10, 1}, {11, 2}, {12, 2}, {13, 2}, {14, 3}, {99, 3}})
        EXPECT_EQ(lines.FindLineOfCursor(c.cursor), c.line) << c.cursor;
    EXPECT_EQ(lines.GetMaxLineWidth(), 5 * kCharacterWidth);
}
