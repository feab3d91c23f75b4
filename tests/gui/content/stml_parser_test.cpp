/*
 * Checks how STML markup turns into items, errors and plain text. Parse hands UTF-8 markup to the
 * parser, and the two Describe overloads render the result as one short string, calling each other
 * for the cells of table rows. Thus a single table can pair markup with expected text. Attributes
 * that this string leaves out, such as sizes, borders and icons, are compared field by field
 * instead. The remaining tests cover invalid tags and the limits for item count and nesting.
 */
#include "graphics/icons.h"
#include "graphics/style_metric.h"
#include "gui/content/stml.h"
#include "support/expect_error.h"

#include <gtest/gtest.h>

namespace {

// Declared ahead because the overload for a single item calls it for the contents of table cells,
// while it calls that overload in turn.
std::string Describe(const VoVector<VoSTMLItem>& items);

/// Formats an item as text. A paragraph becomes "j:one|f1two": its alignment and its runs. A run may start
/// with the numbers of its font and color and "!" for inverse text. A table row becomes "[cell][cell]".
std::string Describe(const VoSTMLItem& item) {
    std::string text;
    if (const auto* paragraph = std::get_if<VoSTMLParagraph>(&item)) {
        // The alignment serves as an index into the letters, so 0 gives "l" and 3 gives "j". Their
        // order must follow the values of the enumeration.
        text = std::string("lcrj").substr(paragraph->alignment, 1) + (paragraph->isSingleLine ? "1:" : ":");
        for (const VoSTMLRun& run : paragraph->runs) {
            // Compares addresses rather than looking at the text so far, so a separator also
            // follows an empty first run.
            if (&run != &paragraph->runs.front())
                text += '|';
            text += run.font ? "f" + std::to_string(static_cast<int>(*run.font)) : "";
            text += run.color ? "c" + std::to_string(static_cast<int>(*run.color)) : "";
            text += run.isInverse ? "!" : "";
            text += run.image ? "img" : run.text.ToUTF8();
        }
    } else if (const auto* row = std::get_if<VoSTMLTableRow>(&item)) {
        for (const VoSTMLTableCell& cell : row->cells)
            text += "[" + Describe(cell.items) + "]";
    } else {
        text = std::holds_alternative<VoSTMLImage>(item) ? "image" : "line";
    }
    return text;
}

std::string Describe(const VoVector<VoSTMLItem>& items) {
    std::string text;
    for (const VoSTMLItem& item : items)
        text += (text.empty() ? "" : " ") + Describe(item);
    return text;
}

VoVector<VoSTMLItem> Parse(std::string_view markup) {
    return VoParseSTML(VoString::FromUTF8(markup), false);
}

} // namespace

TEST(STMLParser, ConvertsMarkupToItems) {
    struct Case {
        const char* markup;
        const char* items;
    };
    // A closing font tag starts a new run even if no text follows, hence the trailing "|" after
    // "two". Unmatched </b> tags are ignored, but </b> also ends <i>: in "one<i>two</b>three" the
    // last run has no font again.
    const Case cases[] = {
        {"", ""},
        {"plain &lt;text&gt;", "j:plain <text>"},
        {"<p> \n word", "j:word"},
        {"one <b>two</b>", "j:one |f1two|"},
        {"</b></b>one<i>two</b>three", "j:one|f2two|three"},
        {"<L1><CRed>a</cred></l1><ci>b", "j:f4c5a|!b"},
        {"<center>a</center>b<left>c", "c:a c:b l:c"},
        {"<p singleline=1>a", "j1:a"},
        {"a<img icon=eye/>b<img icon=eye></img>", "j:a|img|b|img|"},
        {"a<hline>b", "j:a line j:b"},
        {"<tr>x<td>a</td>y<td>b</td></tr>c", "[j:a][j:b] j:c"},
        {"<td>a</td></tr>b", "j:ab"},
        {"<li size=1>a</li>b", "[image][j:a] j:b"},
        {"<tr><td>a<tr><td>b</td></tr>c</td></tr>", "[j:a [j:b] j:c]"},
        {"<name>Length</name> defines length.", "j:Length defines length."},
        {"<tagset name=name><b></b><cblue></tagset><name>a</name>b", "j:c7a|b"},
        // A row directly inside another row is ignored. Its cells belong to the outer row.
        {"<tr><tr><td>a</td></tr></tr>b", "[j:a] j:b"},
        {"<tr><li>a</li><td>b</td></tr>", "[j:b]"},
    };
    for (const Case& c : cases)
        EXPECT_EQ(Describe(Parse(c.markup)), c.items) << c.markup;
    // The second argument makes paragraphs single-line by default, as "a" shows. An explicit
    // singleline=0 overrides it for "b".
    EXPECT_EQ(Describe(VoParseSTML("a<p singleline=0>b", true)), "j1:a j:b");
}

TEST(STMLParser, ReadsAttributes) {
    // Neither cell is closed explicitly. The second <td> ends the first cell, and </tr> ends the
    // second.
    const VoVector<VoSTMLItem> items =
        Parse("<tr height=50% padding=3 cellspaces=4 border=1 borderalpha=fF>"
              "<td width=MaxStdIconSizeX valign=bottom fillalpha=50 invert=1><td width=70 autosize=1></tr>"
              "<hline size=3 color=red alpha=300 hspace=-2 width=40%>"
              "<p><img icon=eye bitmap=no align=right height=9><img id=abcd icon=eye>");
    const auto& row = std::get<VoSTMLTableRow>(items[0]);
    EXPECT_EQ(row.height.unit, VoSTMLSize::Unit::kPercent);
    EXPECT_EQ(row.height.value, 50);
    EXPECT_EQ(row.padding, 3);
    EXPECT_EQ(row.cellSpacing, 4);
    EXPECT_EQ(row.border.width, 1);
    EXPECT_EQ(row.border.alpha, 255);
    EXPECT_EQ(row.cells[0].width.unit, VoSTMLSize::Unit::kMetric);
    EXPECT_EQ(row.cells[0].width.metric, VoStyleMetric::kMaxStdIconSizeX);
    EXPECT_EQ(row.cells[0].verticalAlignment, VoVerticalObjectLayout::kBottom);
    // fillalpha and borderalpha are hexadecimal: 50 means 80, and fF means 255 in either letter
    // case.
    EXPECT_EQ(row.cells[0].fillAlpha, 0x50);
    EXPECT_TRUE(row.cells[0].isInverse);
    EXPECT_TRUE(row.cells[1].isAutoSized);
    const auto& line = std::get<VoSTMLLine>(items[1]);
    EXPECT_EQ(line.thickness, 3);
    EXPECT_EQ(line.color, VoStdColor::kRed);
    // The alpha of a line is decimal and keeps only its low eight bits: 300 - 256 = 44.
    EXPECT_EQ(line.alpha, 44);
    // hspace sets the horizontal margin only. The vertical one keeps its default of 6.
    EXPECT_EQ(line.margin, (VoPoint{-2, 6}));
    const auto& runs = std::get<VoSTMLParagraph>(items[2]).runs;
    EXPECT_EQ(std::get<VoStdIcon>(runs[0].image->image), VoStdIcon::kEye);
    EXPECT_EQ(runs[0].image->horizontalAlignment, VoHorizontalObjectLayout::kRight);
    EXPECT_EQ(runs[0].image->height.value, 9);
    // The run still has an image entry, but its content is empty: with this id, icon=eye is not
    // used.
    EXPECT_TRUE(std::holds_alternative<std::monostate>(runs[1].image->image));
}

TEST(STMLParser, ThrowsForInvalidTags) {
    ExpectError([] { Parse("a<b/c>"); }, "Invalid file contents. Invalid element finishing sequence.", 256);
    // A stray </li> is an error, unlike the stray </b>, </td> and </tr> in the table above.
    ExpectError([] { Parse("a</li>"); }, "Index out of range.");
}

TEST(STMLParser, LimitsTheNumberOfItemsAndTheirNesting) {
    // Tag sets that contain themselves, and tag sets that multiply the number of elements.
    EXPECT_EQ(Describe(Parse("<tagset name=x><x><b></tagset><x>a")), "j:f1a");
    // Each level repeats the previous one ten times, so a11 stands for 10^11 lines unless the
    // parser stops expanding.
    std::string markup = "<tagset name=a0><hline></tagset>";
    for (int level = 1; level < 12; ++level) {
        markup += "<tagset name=a" + std::to_string(level) + ">";
        for (int i = 0; i < 10; ++i)
            markup += "<a" + std::to_string(level - 1) + ">";
        markup += "</tagset>";
    }
    EXPECT_LE(Parse(markup + "<a11>").size(), 10'000U);

    // Both strings grow in the same direction, but the innermost element must be closed first. The
    // last one opened (i = 99'999) is a table row, so the closing tags start with </tr>.
    std::string nested, closing;
    for (int i = 0; i < 100'000; ++i) {
        nested += i % 2 == 0 ? "<li>" : "<tr><td>";
        closing += i % 2 == 0 ? "</tr>" : "</li>";
    }
    nested += "deep";
    const VoSTML text(VoString::FromUTF8(nested + closing + "after"));
    EXPECT_EQ(text.GetText(), "deep\nafter");
}
