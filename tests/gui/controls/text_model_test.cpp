#include "gui/controls/text_model.h"

#include <gtest/gtest.h>

namespace {

std::string SelectAndGetText(VoTextModel& model, int anchor, int end) {
    model.SelectRange(anchor, end);
    return model.GetSelectedText().ToUTF8();
}

} // namespace

TEST(TextModel, SelectsTheTextBetweenTwoPositions) {
    VoTextModel model("0123456789");
    EXPECT_EQ(SelectAndGetText(model, 5, 2), "234");
    EXPECT_EQ(SelectAndGetText(model, 0, std::numeric_limits<int>::max()), "0123456789");
    EXPECT_EQ(SelectAndGetText(model, 12, 20), "9");
    EXPECT_EQ(SelectAndGetText(model, 10, 10), "");
    EXPECT_EQ(SelectAndGetText(model, -7, 1), "0");
    EXPECT_EQ(SelectAndGetText(model, 3, -1), "");
    VoTextModel empty;
    EXPECT_EQ(SelectAndGetText(empty, 0, 4), "");
    empty.DeleteBackwards();
    EXPECT_EQ(empty.GetText(), "");
}

TEST(TextModel, ExtendsTheSelectionFromTheOldCaretPosition) {
    VoTextModel model("0123456789");
    model.SetCursorIndex(2);
    for (int i = 0; i < 3; ++i)
        model.MoveCursor(model.GetCursorIndex() + 1, true);
    EXPECT_EQ(model.GetSelectedText(), "234");
    model.MoveCursor(model.GetCursorIndex() - 1, false);
    EXPECT_EQ(model.GetCursorIndex(), 4);
    EXPECT_TRUE(model.GetSelection().IsEmpty());
}

TEST(TextModel, NeverSplitsSurrogatePairs) {
    VoTextModel model(VoString::FromUTF8("a😀b"));
    const auto move = [&model](int step, bool isSelecting) {
        model.MoveCursor(model.GetCursorIndex() + step, isSelecting);
        return model.GetCursorIndex();
    };
    EXPECT_EQ(move(1, false), 1);
    EXPECT_EQ(move(1, true), 3);
    EXPECT_EQ(model.GetSelectedText().ToUTF8(), "😀");
    EXPECT_EQ(move(-1, false), 1);
    model.DeleteForwards();
    EXPECT_EQ(model.GetText(), "ab");

    model.SetMaxLength(4);
    for (const char16_t unit : {u'\xD83D', u'\xDE00', u'\xD83D', u'\xDE00'})
        model.TypeCharacter(unit);
    EXPECT_EQ(model.GetText().ToUTF8(), "a😀b");
    model.DeleteBackwards();
    EXPECT_EQ(model.GetText(), "ab");
}

TEST(TextModel, SelectsWords) {
    struct Case {
        int index;
        const char* word;
    };
    for (const Case& c : {Case{1, "foo"}, {3, "foo"}, {4, "B4r"}, {8, ""}, {9, "x"}, {99, "x"}}) {
        VoTextModel model("foo_B4r  x");
        model.SelectWord(c.index);
        EXPECT_EQ(model.GetSelectedText().ToUTF8(), c.word) << c.index;
        EXPECT_EQ(model.GetCursorIndex(), std::min(c.index, 10));
    }
}

TEST(TextModel, ReplacesTheSelection) {
    VoTextModel model("abcdef");
    model.SelectRange(4, 1);
    EXPECT_TRUE(model.TypeCharacter(u'X'));
    EXPECT_EQ(model.GetText(), "aXef");
    EXPECT_EQ(model.GetCursorIndex(), 2);
    model.SelectAll();
    EXPECT_TRUE(model.Paste("new"));
    EXPECT_EQ(model.GetText(), "new");
    model.SelectRange(1, 2);
    model.DeleteForwards();
    EXPECT_EQ(model.GetText(), "nw");
    model.DeleteForwards();
    EXPECT_EQ(model.GetText(), "n");
    model.DeleteForwards();
    model.DeleteBackwards();
    model.DeleteBackwards();
    EXPECT_EQ(model.GetText(), "");
}

TEST(TextModel, RejectsTooLongTextAndFilteredCharacters) {
    VoTextModel model("abcdef");
    model.SetMaxLength(8);
    EXPECT_EQ(model.GetText(), "abcdef");
    model.SetCursorIndex(6);
    model.SetMaxLength(3);
    EXPECT_EQ(model.GetText(), "abc");
    EXPECT_EQ(model.GetCursorIndex(), 3);
    EXPECT_FALSE(model.TypeCharacter(u'X'));
    EXPECT_FALSE(model.Paste("X"));
    // New text replaces the selection, so the selection doesn't count against the maximal length.
    model.SelectRange(0, 1);
    EXPECT_FALSE(model.Paste("XY"));
    EXPECT_TRUE(model.TypeCharacter(u'X'));
    EXPECT_EQ(model.GetText(), "Xbc");
    model.SelectAll();
    EXPECT_TRUE(model.Paste("new"));
    EXPECT_EQ(model.GetText(), "new");

    VoTextModel number;
    number.SetFilter(VoCharFilter::IntegerFilter);
    for (const char16_t character : u"1-.x\n2")
        number.TypeCharacter(character);
    EXPECT_EQ(number.GetText(), "1-2");
    EXPECT_TRUE(number.Paste("any"));
    number.SelectAll();
    number.SetFilter(VoCharFilter::FloatFilter);
    for (const char16_t character : u"-2,5 x")
        number.TypeCharacter(character);
    EXPECT_EQ(number.GetText(), "-2.5");
    number.SelectAll();
    number.Paste("2,5");
    EXPECT_EQ(number.GetText(), "2.5");
    number.SelectAll();
    number.Paste("1,000.5");
    EXPECT_EQ(number.GetText(), "1,000.5");
}
