#include "gui/controls/edit.h"

#include "core/clipboard/clipboard.h"
#include "support/gui_test.h"

namespace {

// Characters are 8 pixels wide, lines 12 high.

class Edit : public GuiTest {
protected:
    /// Shows an edit that fills a window.
    template <class Control = VoEdit>
    VoEdit& Show(const VoString& text, VoPoint size, const std::string& attributes = "") {
        window = MakeWindow("window", size);
        VoEdit& edit = window->Add<Control>("edit", text);
        edit.LoadXmlAttributes(Described("<edit " + attributes + "/>"));
        window->SetClientControl(&edit);
        edit.GetChangeEvent().Connect(*window, [this] { ++changes; });
        window->Show();
        window->SetSize(size);
        edit.SetFocus();
        desktop.Settle();
        return edit;
    }
    /// The columns and rows of the window that are inverted: what is selected, or the caret.
    VoRect GetInverted() {
        const VoBitmap picture = desktop.TakePicture(desktop.GetShownRect());
        VoRect found;
        for (int y = 0; y < picture.GetHeight(); ++y)
            for (int x = 0; x < picture.GetWidth(); ++x)
                if (picture.GetRow(y)[x] == VoColor(0xff000000) && y % 12 == 0) // above the letters
                    found = found.IsEmpty()
                                ? VoRect{x, y, x, y}
                                : VoRect{std::min(found.left, x), found.top, std::max(found.right, x), y};
        return found;
    }

    std::unique_ptr<VoWindow> window;
    int changes = 0;
};

} // namespace

TEST_F(Edit, IsEditedByKeys) {
    VoEdit& edit = Show("", {100, 12});
    hands.Type("hello");
    EXPECT_EQ(changes, 5);
    hands.Press(kVoKeyLeft);
    hands.Press(kVoKeyBackspace);
    EXPECT_EQ(edit.GetText(), "helo");
    hands.Press(kVoKeyHome);
    hands.Press(kVoKeyDelete);
    hands.Press(kVoKeyTab, kVoControlHeld);
    EXPECT_EQ(edit.GetText(), "\telo");
    hands.Press(kVoKeyEnd, kVoShiftHeld);
    hands.Type("X");
    EXPECT_EQ(edit.GetText(), "\tX");
    hands.Press('A', kVoControlHeld);
    hands.Press(kVoKeyBackspace);
    EXPECT_EQ(edit.GetText(), "");
    EXPECT_EQ(changes, 10);
    edit.SetText("by the program");
    desktop.Settle();
    EXPECT_EQ(changes, 10);
}

TEST_F(Edit, IsEditedByMouse) {
    VoEdit& edit = Show("foo_bar baz", {100, 12});
    hands.Click({18, 5});
    EXPECT_EQ(edit.GetCursorIndex(), 2);
    hands.Click({40, 5}, kVoShiftHeld);
    EXPECT_EQ(edit.GetSelection().first, 2);
    EXPECT_EQ(edit.GetSelection().last, 4);
    EXPECT_EQ(GetInverted(), (VoRect{16, 0, 40, 0})); // with the caret behind it

    desktop.MoveMouse({34, 5});
    desktop.PressButton(VoClick::kLeft);
    desktop.MoveMouse({9, 50});
    EXPECT_EQ(edit.GetSelection().first, 1);
    EXPECT_EQ(edit.GetSelection().last, 3);
    desktop.ReleaseButton(VoClick::kLeft);

    desktop.MoveMouse({42, 5});
    desktop.DoubleClickButton(VoClick::kLeft);
    desktop.MoveMouse({43, 5}); // a trembling hand
    desktop.ReleaseButton(VoClick::kLeft);
    EXPECT_EQ(edit.GetSelection().first, 4);
    EXPECT_EQ(edit.GetSelection().last, 6);
    EXPECT_EQ(desktop.GetCursor().standard, VoStdCursor::kIBeam);
}

TEST_F(Edit, TakesTheCaretToAClickOnCentredText) {
    VoEdit& edit = Show("1234", {100, 12}, "centertext='1'"); // begins at 34
    const auto click = [&](VoPoint place) {
        hands.Click(place);
        return edit.GetCursorIndex();
    };
    EXPECT_EQ(click({51, 5}), 2);
    EXPECT_EQ(GetInverted().left, 50);
    EXPECT_EQ(click({3, 5}), 0);
    EXPECT_EQ(click({95, 5}), 4);
    edit.SetText("01234567890123456789"); // has no room
    EXPECT_EQ(click({18, 5}), 2);
    EXPECT_EQ(GetInverted().left, 16);
    Show("12345", {41, 12}, "centertext='1'"); // and the caret
    hands.Press(kVoKeyEnd);
    EXPECT_EQ(GetInverted(), (VoRect{40, 0, 40, 0}));
    VoEdit& lines = Show<VoMultiLineEdit>("12345678\n1234", {100, 24}, "centertext='1'");
    const int left = (lines.GetClientRect().GetWidth() - 32 + 1) / 2;
    hands.Click({left + 9, 17});
    EXPECT_EQ(lines.GetCursorIndex(), 10);
}

TEST_F(Edit, BlinksWhileItHasTheFocus) {
    Show("", {100, 12});
    EXPECT_EQ(GetInverted(), (VoRect{0, 0, 0, 0}));
    desktop.PassTime(200);
    EXPECT_TRUE(GetInverted().IsEmpty());
    desktop.PassTime(200);
    EXPECT_FALSE(GetInverted().IsEmpty());
    VoControl& other = window->Add<VoControl>("other");
    other.SetSize({1, 1});
    other.SetFocus();
    desktop.Settle();
    EXPECT_TRUE(GetInverted().IsEmpty());
    desktop.PassTime(200);
    EXPECT_TRUE(GetInverted().IsEmpty());
}

TEST_F(Edit, ScrollsALineToItsCaret) {
    VoEdit& edit = Show("0123456789", {41, 12}); // five characters and the caret
    hands.Press(kVoKeyEnd);
    EXPECT_EQ(GetInverted(), (VoRect{40, 0, 40, 0}));
    hands.Click({0, 5});
    EXPECT_EQ(edit.GetCursorIndex(), 5);
    // To the left of the edit lie the characters before.
    desktop.PressButton(VoClick::kLeft);
    desktop.MoveMouse({-9, 5});
    EXPECT_EQ(edit.GetCursorIndex(), 3);
    desktop.MoveMouse({-900, 5});
    EXPECT_EQ(edit.GetCursorIndex(), 0);
    desktop.ReleaseButton(VoClick::kLeft);
    edit.SetCursorPosition(7);
    EXPECT_EQ(GetInverted().right, 40);
    hands.Press(kVoKeyEnd);
    for (int i = 0; i < 5; ++i)
        hands.Press(kVoKeyBackspace);
    EXPECT_EQ(GetInverted().right, 40) << "the rest of the text comes back into view";
}

TEST_F(Edit, ShowsCharactersOfTwoUnitsWhole) {
    const VoString text = VoString::FromUTF8("😀😀😀😀😀😀");
    VoEdit& edit = Show(text, {41, 12});
    hands.Press(kVoKeyEnd);
    EXPECT_EQ(GetInverted(), (VoRect{40, 0, 40, 0}));
    hands.Click({9, 5});
    EXPECT_EQ(edit.GetCursorIndex(), 4);
    hands.Press(kVoKeyRight, kVoShiftHeld);
    EXPECT_EQ(GetInverted(), (VoRect{8, 0, 16, 0})); // with the caret behind it

    VoEdit& lines = Show<VoMultiLineEdit>(text, {41, 24});
    hands.Press(kVoKeyEnd);
    EXPECT_EQ(lines.GetCursorIndex(), 10);
    VoEdit& narrow = Show<VoMultiLineEdit>(text, {5, 36});
    hands.Press(kVoKeyDown);
    EXPECT_EQ(narrow.GetCursorIndex(), 2);
    EXPECT_EQ(GetInverted(), (VoRect{0, 12, 0, 12}));
}

TEST_F(Edit, HidesPasswords) {
    VoClipboard::SetText("before");
    VoEdit& edit = Show("secret", {100, 12}, "showchar='*'");
    EXPECT_EQ(edit.GetShownText(), "******");
    hands.Press('A', kVoControlHeld);
    hands.Press('C', kVoControlHeld);
    EXPECT_EQ(VoClipboard::GetText(), "before");
    VoXMLItem state;
    edit.SaveState(state);
    EXPECT_FALSE(state.FindAttribute("text"));
    state.SetAttribute("text", "other");
    edit.LoadState(state);
    EXPECT_EQ(edit.GetText(), "secret");
    edit.SetMultiLine(true);
    EXPECT_EQ(edit.GetShownText(), "secret");
}

TEST_F(Edit, CopiesAndPastes) {
    VoEdit& edit = Show("copy this", {100, 12});
    edit.SetSelection(0, 4);
    hands.Press('C', kVoControlHeld);
    EXPECT_EQ(VoClipboard::GetText(), "copy");
    VoClipboard::SetText("two\r\nlines");
    hands.Press('V', kVoControlHeld);
    EXPECT_EQ(edit.GetText(), "two lines this");
    EXPECT_EQ(edit.GetCursorIndex(), 9);
    EXPECT_EQ(changes, 1);
}

TEST_F(Edit, OnlyMovesAndCopiesWhenReadOnly) {
    VoEdit& edit = Show("text", {100, 12}, "readonly='1'");
    hands.Type("x");
    for (const std::uint32_t key : {kVoKeyDelete, kVoKeyBackspace, kVoKeyEnter})
        hands.Press(key);
    hands.Press('V', kVoControlHeld);
    hands.Press('A', kVoControlHeld);
    hands.Press('C', kVoControlHeld);
    EXPECT_EQ(edit.GetText(), "text");
    EXPECT_EQ(changes, 0);
    EXPECT_EQ(VoClipboard::GetText(), "text");
}

TEST_F(Edit, TellsOfEnter) {
    VoEdit& edit = Show("", {100, 12});
    const VoInputEvent enter{.kind = VoInputKind::kKeyDown, .key = kVoKeyEnter};
    EXPECT_FALSE(edit.OnInputEvent(enter)); // the default button's
    int count = 0;
    edit.GetEnterEvent().Connect(*window, [&] { ++count; });
    EXPECT_TRUE(edit.OnInputEvent(enter));
    desktop.Settle();
    EXPECT_EQ(count, 1);
}

TEST_F(Edit, WrapsAndScrollsLines) {
    VoEdit& edit = Show<VoMultiLineEdit>("ab cd ef\ngh", {41, 24}); // ab cd|ef|gh
    EXPECT_TRUE(edit.Find("VScrollBar")->IsVisible());
    EXPECT_FALSE(edit.Find("HScrollBar")->IsVisible());
    hands.Press(kVoKeyDown);
    EXPECT_EQ(edit.GetCursorIndex(), 6);
    hands.Press(kVoKeyEnd);
    EXPECT_EQ(edit.GetCursorIndex(), 8);
    hands.Press(kVoKeyDown);
    EXPECT_EQ(edit.GetCursorIndex(), 11);
    EXPECT_EQ(GetInverted(), (VoRect{16, 12, 16, 12})); // scrolled by a line
    hands.Press(kVoKeyPageUp, kVoShiftHeld);
    EXPECT_EQ(edit.GetCursorIndex(), 2);
    EXPECT_EQ(edit.GetSelection().last, 10);
    hands.Press(kVoKeyEnter);
    EXPECT_EQ(edit.GetText(), "ab\n");

    edit.SetText("a\nb\nc\nd\ne");
    desktop.MoveMouse({1, 1});
    desktop.TurnWheel(-120);
    desktop.Settle();
    hands.Click({1, 13});
    EXPECT_EQ(edit.GetCursorIndex(), 4);
}

TEST_F(Edit, ScrollsLongLines) {
    VoEdit& edit = Show<VoMultiLineEdit>("0123456789\nab", {41, 36}, "wraplines='0'");
    EXPECT_TRUE(edit.Find("HScrollBar")->IsVisible());
    hands.Press(kVoKeyEnd);
    EXPECT_EQ(GetInverted(), (VoRect{40, 0, 40, 0}));
    hands.Click({1, 1});
    EXPECT_EQ(edit.GetCursorIndex(), 5);
    hands.Press(kVoKeyHome);
    EXPECT_EQ(GetInverted(), (VoRect{0, 0, 0, 0}));
}

TEST_F(Edit, TakesKeysWithoutAnyRoom) {
    window = MakeWindow();
    for (const char* attributes : {"", "wraplines='0'"}) {
        VoEdit& edit = window->Add<VoMultiLineEdit>("", "ab\ncd");
        edit.LoadXmlAttributes(Described(std::string("<edit ") + attributes + "/>"));
        for (const std::uint32_t key : {kVoKeyEnd, kVoKeyDown, kVoKeyPageDown, kVoKeyUp, kVoKeyRight,
                                        kVoKeyRight, kVoKeyHome, kVoKeyEnter})
            edit.OnInputEvent({.kind = VoInputKind::kKeyDown, .key = key});
        EXPECT_EQ(edit.GetText(), "\nab\ncd");
    }
}

TEST_F(Edit, ReadsItsDescription) {
    VoEdit& edit =
        Show("", {100, 12}, "maxlength='5' text='12345678' cursorpos='3' selectionend='6' filter='Int'");
    EXPECT_EQ(edit.GetText(), "12345678"); // the greatest length is for what is typed
    EXPECT_EQ(edit.GetSelection().first, 3);
    EXPECT_EQ(edit.GetSelection().last, 5);
    hands.Press(kVoKeyBackspace);
    hands.Press(kVoKeyBackspace);
    hands.Press(kVoKeyBackspace);
    EXPECT_EQ(edit.GetText(), "178");
    hands.Type(".2");
    EXPECT_EQ(edit.GetText(), "1278");
}

TEST_F(Edit, KeepsItsText) {
    VoXMLItem state;
    VoEdit& first = Show<VoMultiLineEdit>("a longer text\nof two lines", {100, 36});
    hands.Press(kVoKeyDown);
    EXPECT_TRUE(first.SaveState(state));
    VoEdit& second = Show<VoMultiLineEdit>("old", {100, 36});
    int loaded = 0;
    second.GetLoadCallback().Connect(*window, [&] { ++loaded; });
    second.LoadState(state);
    EXPECT_EQ(second.GetText(), "a longer text\nof two lines");
    EXPECT_EQ(loaded, 1);
    hands.Press(kVoKeyDown);
    EXPECT_EQ(second.GetCursorIndex(), 9); // "text"
}
