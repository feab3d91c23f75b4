/*
 * Checks typing, mouse selection, the caret, scrolling, line wrapping, the clipboard and saved
 * states of edit controls. Show creates a focused edit in a new window, the tests send input, and
 * they then compare the text, the cursor index and the selection. GetInvertedRect reads the caret
 * and the selection from a screenshot. Positions follow from the fixed font: in unscrolled text at
 * the left edge, x divided by 8 gives the character, and y divided by 12 the line.
 */
#include "gui/controls/edit.h"

#include "core/clipboard/clipboard.h"
#include "support/gui_test.h"

namespace {

// Each character is 8 pixels wide, each line is 12 pixels high.

class Edit : public GuiTest {
protected:
    /// Creates an edit that fills a new window and has the focus.
    template <class Control = VoEdit>
    VoEdit& Show(const VoString& text, VoPoint size, const std::string& attributes = "") {
        // Each call replaces the window, so an edit returned by an earlier call is gone, while
        // changeCount goes on counting. The handler is connected after the text and the attributes
        // are set, so these aren't counted.
        window = MakeWindow("window", size);
        VoEdit& edit = window->Add<Control>("edit", text);
        edit.LoadXmlAttributes(ParseDescription("<edit " + attributes + "/>"));
        window->SetClientControl(&edit);
        edit.GetChangeEvent().Connect(*window, [this] { ++changeCount; });
        window->Show();
        window->SetSize(size);
        edit.SetFocus();
        desktop.ProcessEvents();
        return edit;
    }
    /// Returns the bounds of the inverted pixels: the selection or the caret.
    VoRect GetInvertedRect() {
        const VoBitmap screenshot = desktop.TakeScreenshot(desktop.GetVisibleWindowBounds());
        // The bounds are inclusive, so a caret alone gives a rectangle of one pixel that is not
        // empty. The top stays at the first line with black pixels and the bottom moves to the
        // last.
        VoRect found;
        // Only examine the top row of each line. It contains no glyphs, so its black pixels are inverted.
        for (int y = 0; y < screenshot.GetHeight(); ++y)
            for (int x = 0; x < screenshot.GetWidth(); ++x)
                if (screenshot.GetRow(y)[x] == VoColor(0xff000000) && y % 12 == 0)
                    found = found.IsEmpty()
                                ? VoRect{x, y, x, y}
                                : VoRect{std::min(found.left, x), found.top, std::max(found.right, x), y};
        return found;
    }

    std::unique_ptr<VoWindow> window;
    int changeCount = 0;
};

} // namespace

TEST_F(Edit, IsEditedByKeys) {
    VoEdit& edit = Show("", {100, 12});
    user.Type("hello");
    EXPECT_EQ(changeCount, 5);
    user.Press(kVoKeyLeft);
    user.Press(kVoKeyBackspace);
    EXPECT_EQ(edit.GetText(), "helo");
    user.Press(kVoKeyHome);
    user.Press(kVoKeyDelete);
    user.Press(kVoKeyTab, kVoControlHeld);
    EXPECT_EQ(edit.GetText(), "\telo");
    user.Press(kVoKeyEnd, kVoShiftHeld);
    user.Type("X");
    EXPECT_EQ(edit.GetText(), "\tX");
    user.Press('A', kVoControlHeld);
    user.Press(kVoKeyBackspace);
    EXPECT_EQ(edit.GetText(), "");
    // The ten changes are five letters, Backspace, Delete, the tab, the X that replaces the
    // selection, and the final Backspace. SetText by the program must not add another one.
    EXPECT_EQ(changeCount, 10);
    edit.SetText("by the program");
    desktop.ProcessEvents();
    EXPECT_EQ(changeCount, 10);
}

TEST_F(Edit, IsEditedByMouse) {
    VoEdit& edit = Show("foo_bar baz", {100, 12});
    // x = 18 is in the character at index 2 and x = 40 is the start of index 5. The last index of
    // a selection is inclusive, so the range between them is 2 to 4.
    user.Click({18, 5});
    EXPECT_EQ(edit.GetCursorIndex(), 2);
    user.Click({40, 5}, kVoShiftHeld);
    EXPECT_EQ(edit.GetSelection().first, 2);
    EXPECT_EQ(edit.GetSelection().last, 4);
    EXPECT_EQ(GetInvertedRect(), (VoRect{16, 0, 40, 0})); // includes the caret after the selection

    // The press at x = 34 anchors the selection at index 4. The mouse then leaves the edit at the
    // bottom, and still the selection follows it to index 1.
    desktop.MoveMouse({34, 5});
    desktop.PressButton(VoClick::kLeft);
    desktop.MoveMouse({9, 50});
    EXPECT_EQ(edit.GetSelection().first, 1);
    EXPECT_EQ(edit.GetSelection().last, 3);
    desktop.ReleaseButton(VoClick::kLeft);

    desktop.MoveMouse({42, 5});
    // x = 42 is in "bar", indices 4 to 6: the underscore separates words for a double click.
    desktop.PressButtonForDoubleClick(VoClick::kLeft);
    desktop.MoveMouse({43, 5}); // a small movement doesn't change the selection
    desktop.ReleaseButton(VoClick::kLeft);
    EXPECT_EQ(edit.GetSelection().first, 4);
    EXPECT_EQ(edit.GetSelection().last, 6);
    EXPECT_EQ(desktop.GetCursor().standard, VoStdCursor::kIBeam);
}

TEST_F(Edit, PlacesTheCaretByClicksOnCenteredText) {
    VoEdit& edit = Show("1234", {100, 12}, "centertext='1'"); // the text starts at x = 34
    const auto click = [&](VoPoint point) {
        user.Click(point);
        return edit.GetCursorIndex();
    };
    // x = 51 is 17 pixels into the text, so the caret goes to index 2, at 34 + 16 = 50. Clicks
    // beside the text go to its nearer end.
    EXPECT_EQ(click({51, 5}), 2);
    EXPECT_EQ(GetInvertedRect().left, 50);
    EXPECT_EQ(click({3, 5}), 0);
    EXPECT_EQ(click({95, 5}), 4);
    edit.SetText("01234567890123456789"); // too long to be centered
    EXPECT_EQ(click({18, 5}), 2);
    EXPECT_EQ(GetInvertedRect().left, 16);
    Show("12345", {41, 12}, "centertext='1'"); // the text leaves one pixel for the caret
    user.Press(kVoKeyEnd);
    EXPECT_EQ(GetInvertedRect(), (VoRect{40, 0, 40, 0}));
    VoEdit& lines = Show<VoMultiLineEdit>("12345678\n1234", {100, 24}, "centertext='1'");
    // The second line is centered by its own width, 4 characters or 32 pixels. Its first index is
    // 9, after 8 characters and the line break, so 9 pixels into it means index 10.
    const int left = (lines.GetClientRect().GetWidth() - 32 + 1) / 2;
    user.Click({left + 9, 17});
    EXPECT_EQ(lines.GetCursorIndex(), 10);
}

TEST_F(Edit, ShowsABlinkingCaretWhileItHasTheFocus) {
    Show("", {100, 12});
    EXPECT_EQ(GetInvertedRect(), (VoRect{0, 0, 0, 0}));
    desktop.AdvanceTime(200);
    EXPECT_TRUE(GetInvertedRect().IsEmpty());
    desktop.AdvanceTime(200);
    EXPECT_FALSE(GetInvertedRect().IsEmpty());
    VoControl& other = window->Add<VoControl>("other");
    other.SetSize({1, 1});
    other.SetFocus();
    desktop.ProcessEvents();
    EXPECT_TRUE(GetInvertedRect().IsEmpty());
    desktop.AdvanceTime(200);
    EXPECT_TRUE(GetInvertedRect().IsEmpty());
}

TEST_F(Edit, ScrollsHorizontallyToTheCaret) {
    VoEdit& edit = Show("0123456789", {41, 12}); // shows five characters and the caret
    user.Press(kVoKeyEnd);
    EXPECT_EQ(GetInvertedRect(), (VoRect{40, 0, 40, 0}));
    // With the caret at x = 40, the view is scrolled by 80 - 40 = 40 pixels, so x = 0 shows index
    // 5 and x = -9 reaches index 3.
    user.Click({0, 5});
    EXPECT_EQ(edit.GetCursorIndex(), 5);
    // Dragging to the left of the edit reaches the characters that are hidden there.
    desktop.PressButton(VoClick::kLeft);
    desktop.MoveMouse({-9, 5});
    EXPECT_EQ(edit.GetCursorIndex(), 3);
    desktop.MoveMouse({-900, 5});
    EXPECT_EQ(edit.GetCursorIndex(), 0);
    desktop.ReleaseButton(VoClick::kLeft);
    edit.SetCursorPosition(7);
    EXPECT_EQ(GetInvertedRect().right, 40);
    user.Press(kVoKeyEnd);
    for (int i = 0; i < 5; ++i)
        user.Press(kVoKeyBackspace);
    EXPECT_EQ(GetInvertedRect().right, 40) << "the remaining text scrolls back into view";
}

TEST_F(Edit, NeverSplitsSurrogatePairs) {
    // Each emoji takes two indices but only one cell of 8 pixels. Six of them are 48 pixels wide,
    // so the view is scrolled by 8, and x = 9 is in the third emoji, index 4.
    const VoString text = VoString::FromUTF8("😀😀😀😀😀😀");
    VoEdit& edit = Show(text, {41, 12});
    user.Press(kVoKeyEnd);
    EXPECT_EQ(GetInvertedRect(), (VoRect{40, 0, 40, 0}));
    user.Click({9, 5});
    EXPECT_EQ(edit.GetCursorIndex(), 4);
    user.Press(kVoKeyRight, kVoShiftHeld);
    EXPECT_EQ(GetInvertedRect(), (VoRect{8, 0, 16, 0})); // includes the caret after the selection

    VoEdit& lines = Show<VoMultiLineEdit>(text, {41, 24});
    user.Press(kVoKeyEnd);
    EXPECT_EQ(lines.GetCursorIndex(), 10);
    // Even in a line narrower than one character, a whole pair has to stay together, so the second
    // line starts at index 2.
    VoEdit& narrow = Show<VoMultiLineEdit>(text, {5, 36});
    user.Press(kVoKeyDown);
    EXPECT_EQ(narrow.GetCursorIndex(), 2);
    EXPECT_EQ(GetInvertedRect(), (VoRect{0, 12, 0, 12}));
}

TEST_F(Edit, HidesPasswords) {
    VoClipboard::SetText("before");
    VoEdit& edit = Show("secret", {100, 12}, "showchar='*'");
    EXPECT_EQ(edit.GetDisplayText(), "******");
    user.Press('A', kVoControlHeld);
    user.Press('C', kVoControlHeld);
    EXPECT_EQ(VoClipboard::GetText(), "before");
    // The hidden text must not get into a saved state, and a text in a loaded one is ignored.
    VoXMLItem state;
    edit.SaveState(state);
    EXPECT_FALSE(state.FindAttribute("text"));
    state.SetAttribute("text", "other");
    edit.LoadState(state);
    EXPECT_EQ(edit.GetText(), "secret");
    edit.SetMultiLine(true);
    EXPECT_EQ(edit.GetDisplayText(), "secret");
}

TEST_F(Edit, CopiesAndPastes) {
    VoEdit& edit = Show("copy this", {100, 12});
    edit.SetSelection(0, 4);
    user.Press('C', kVoControlHeld);
    EXPECT_EQ(VoClipboard::GetText(), "copy");
    // Pasting into a single line turns the inner line break into one space and drops the last one.
    // Replacing the selected "copy" counts as a single change.
    VoClipboard::SetText("two\r\nlines\r\n");
    user.Press('V', kVoControlHeld);
    EXPECT_EQ(edit.GetText(), "two lines this");
    EXPECT_EQ(edit.GetCursorIndex(), 9);
    EXPECT_EQ(changeCount, 1);
}

TEST_F(Edit, AllowsOnlyMovingAndCopyingIfReadOnly) {
    VoEdit& edit = Show("text", {100, 12}, "readonly='1'");
    user.Type("x");
    for (const std::uint32_t key : {kVoKeyDelete, kVoKeyBackspace, kVoKeyEnter})
        user.Press(key);
    VoClipboard::SetText("other");
    user.Press('V', kVoControlHeld);
    user.Press('A', kVoControlHeld);
    user.Press('C', kVoControlHeld);
    EXPECT_EQ(edit.GetText(), "text");
    EXPECT_EQ(changeCount, 0);
    EXPECT_EQ(VoClipboard::GetText(), "text");
}

TEST_F(Edit, ConsumesEnterOnlyIfItHasAHandler) {
    VoEdit& edit = Show("", {100, 12});
    const VoInputEvent enter{.kind = VoInputKind::kKeyDown, .key = kVoKeyEnter};
    EXPECT_FALSE(edit.OnInputEvent(enter)); // the window's default button gets the key
    int count = 0;
    edit.GetEnterEvent().Connect(*window, [&] { ++count; });
    EXPECT_TRUE(edit.OnInputEvent(enter));
    desktop.ProcessEvents();
    EXPECT_EQ(count, 1);
}

TEST_F(Edit, WrapsAndScrollsLines) {
    VoEdit& edit = Show<VoMultiLineEdit>("ab cd ef\ngh", {41, 24}); // three lines: ab cd|ef|gh
    EXPECT_TRUE(edit.Find("VScrollBar")->IsVisible());
    EXPECT_FALSE(edit.Find("HScrollBar")->IsVisible());
    // The lines start at indices 0, 6 and 9. The last Down keeps column 2 and reaches 9 + 2 = 11.
    user.Press(kVoKeyDown);
    EXPECT_EQ(edit.GetCursorIndex(), 6);
    user.Press(kVoKeyEnd);
    EXPECT_EQ(edit.GetCursorIndex(), 8);
    user.Press(kVoKeyDown);
    EXPECT_EQ(edit.GetCursorIndex(), 11);
    EXPECT_EQ(GetInvertedRect(), (VoRect{16, 12, 16, 12})); // the view has scrolled by one line
    user.Press(kVoKeyPageUp, kVoShiftHeld);
    EXPECT_EQ(edit.GetCursorIndex(), 2);
    EXPECT_EQ(edit.GetSelection().last, 10);
    user.Press(kVoKeyEnter);
    EXPECT_EQ(edit.GetText(), "ab\n");

    // The lines start at indices 0, 2, 4 and so on. One notch of the wheel scrolls by one line, so
    // the second visible line is "c" at index 4.
    edit.SetText("a\nb\nc\nd\ne");
    desktop.MoveMouse({1, 1});
    desktop.TurnWheel(-120);
    desktop.ProcessEvents();
    user.Click({1, 13});
    EXPECT_EQ(edit.GetCursorIndex(), 4);
}

TEST_F(Edit, ScrollsLongLines) {
    VoEdit& edit = Show<VoMultiLineEdit>("0123456789\nab", {41, 36}, "wraplines='0'");
    EXPECT_TRUE(edit.Find("HScrollBar")->IsVisible());
    user.Press(kVoKeyEnd);
    EXPECT_EQ(GetInvertedRect(), (VoRect{40, 0, 40, 0}));
    user.Click({1, 1});
    EXPECT_EQ(edit.GetCursorIndex(), 5);
    user.Press(kVoKeyHome);
    EXPECT_EQ(GetInvertedRect(), (VoRect{0, 0, 0, 0}));
}

TEST_F(Edit, HandlesKeysWithoutASize) {
    window = MakeWindow();
    for (const char* attributes : {"", "wraplines='0'"}) {
        VoEdit& edit = window->Add<VoMultiLineEdit>("", "ab\ncd");
        edit.LoadXmlAttributes(ParseDescription(std::string("<edit ") + attributes + "/>"));
        // The window is not shown, so the keys go straight to the edit. The line break of Enter
        // lands before "ab", so Home has to leave the caret at index 0 in both wrapping modes.
        for (const std::uint32_t key : {kVoKeyEnd, kVoKeyDown, kVoKeyPageDown, kVoKeyUp, kVoKeyRight,
                                        kVoKeyRight, kVoKeyHome, kVoKeyEnter})
            edit.OnInputEvent({.kind = VoInputKind::kKeyDown, .key = key});
        EXPECT_EQ(edit.GetText(), "\nab\ncd");
    }
}

TEST_F(Edit, ReadsItsDescription) {
    VoEdit& edit =
        Show("", {100, 12}, "maxlength='5' text='12345678' cursorpos='3' selectionend='6' filter='Int'");
    EXPECT_EQ(edit.GetText(), "12345678"); // `maxlength` only limits typed text
    EXPECT_EQ(edit.GetSelection().first, 3);
    EXPECT_EQ(edit.GetSelection().last, 5);
    // The first Backspace deletes the selected "456", the next two delete "3" and "2". The filter
    // then refuses the point and lets the "2" through.
    user.Press(kVoKeyBackspace);
    user.Press(kVoKeyBackspace);
    user.Press(kVoKeyBackspace);
    EXPECT_EQ(edit.GetText(), "178");
    user.Type(".2");
    EXPECT_EQ(edit.GetText(), "1278");
}

TEST_F(Edit, SavesAndLoadsItsText) {
    VoXMLItem state;
    VoEdit& first = Show<VoMultiLineEdit>("a longer text\nof two lines", {100, 36});
    user.Press(kVoKeyDown);
    EXPECT_TRUE(first.SaveState(state));
    VoEdit& second = Show<VoMultiLineEdit>("old", {100, 36});
    int loaded = 0;
    second.GetStateLoadedCallback().Connect(*window, [&] { ++loaded; });
    second.LoadState(state);
    EXPECT_EQ(second.GetText(), "a longer text\nof two lines");
    EXPECT_EQ(loaded, 1);
    // Loading restores the text but not the caret: had it come back at index 9, Down would have
    // moved on to the third line.
    user.Press(kVoKeyDown);
    EXPECT_EQ(second.GetCursorIndex(), 9); // the start of the second line, "text"
}
