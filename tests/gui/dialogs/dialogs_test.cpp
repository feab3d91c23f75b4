/*
 * Tests message boxes, text dialogs, dialog buttons and the menu of a combo edit by playing
 * scripts of user input. A dialog blocks the function that shows it, so the script is installed as
 * the desktop's input source first and acts while that function waits. The function's result is
 * then compared with what the script should have caused. The owner window and the desktop are
 * shared by the steps of a test, so a step has to close what it opens.
 */
#include "core/clipboard/clipboard.h"
#include "graphics/icons.h"
#include "gui/controls/combo_edit.h"
#include "gui/dialogs/dialog_window.h"
#include "gui/dialogs/message_dialog.h"
#include "gui/dialogs/text_dialog.h"
#include "gui/layout/layout.h"
#include "host/window/script.h"
#include "support/gui_test.h"

namespace {

// Shared by several dialogs. A dialog that centers its text mustn't do so in this object, which
// AskQuestions checks at its end.
const VoContentDataRef kText({.text = "What is it?", .alignment = VoAlignment::kLeftTop});

class Dialogs : public GuiTest {
protected:
    // The owner has to be on the screen before a dialog opens, because RunScript expects exactly
    // one visible window afterwards.
    Dialogs() {
        window->Show();
        desktop.ProcessEvents();
    }
    /// Calls a function that shows a dialog, and uses the dialog as described by the script. The script's
    /// command "callback" calls `callback`, for example to destroy a control while the dialog is open.
    template <class Function>
    auto RunScript(const char* script, Function show, std::function<void()> callback = {}) {
        std::istringstream lines(script);
        VoHostScript scriptRunner(desktop, lines, "script");
        // Scripts that contain "callback" must come with a function, since calling an empty
        // std::function throws.
        scriptRunner.AddCommand("callback", [&](std::istringstream&) { callback(); });
        // Called when the script runs out of commands while show() is still waiting.
        scriptRunner.SetFinishHandler([] { ADD_FAILURE() << "the dialog is still open"; });
        desktop.SetInputSource(&scriptRunner);
        // Returns only when the dialog has closed. The result is stored, so `show` can't return
        // void.
        const auto result = show();
        // The script runner is a local object, so the desktop mustn't keep a pointer to it.
        desktop.SetInputSource(nullptr);
        scriptRunner.ThrowIfFailed();
        // Commands that are left over mean that show() returned before the script was through.
        EXPECT_EQ(lines.peek(), EOF) << "the dialog hasn't opened, or has closed too early";
        EXPECT_EQ(desktop.GetVisibleWindows().size(), 1U);
        return result;
    }

    std::unique_ptr<VoWindow> window = MakeWindow("owner", {100, 100});
};

} // namespace

TEST_F(Dialogs, AskQuestions) {
    struct Case {
        const char* script;
        bool isYesDefault;
        bool isYes;
    };
    for (const Case& c : {Case{"key Enter", true, true},
                          {"key Enter", false, false},
                          {"keyup Enter\nkey Escape", true, false}, // Enter was pressed before
                          {"move \"Yes\"\nclick", false, true},
                          {"move \"No\"\nclick", true, false},
                          {"close", true, false}})
        EXPECT_EQ(RunScript(c.script, [&] { return VoShowQuestionBox(kText, window.get(), c.isYesDefault); }),
                  c.isYes)
            << c.script;
    // Showing the questions must not have changed the shared content.
    EXPECT_EQ(kText->alignment, VoAlignment::kLeftTop);
}

TEST_F(Dialogs, NeverOpenWithYesUnderTheMouse) {
    const auto ask = [&] { return VoShowQuestionBox(kText, window.get(), false); };
    // Filled by `look` while the dialog is open: a point five pixels inside the "Yes" button, in
    // desktop coordinates.
    VoPoint yes;
    int height = 1080;
    const auto look = [&] {
        const VoControl& dialog = *desktop.GetActiveWindow();
        const VoRect frame = desktop.GetWindowRect(dialog), button = dialog.Find("yes")->GetRect();
        yes = VoPoint{frame.left, frame.top} + VoPoint{button.left + 5, button.top + 5};
        height = frame.GetHeight();
    };
    // The first pass has a work area of 1080 rows. `look` then stores the height of the dialog, so
    // in the second pass the work area is exactly as high as the dialog, which can't move up or
    // down to avoid the mouse.
    for (const char* room : {"below", "none"}) {
        desktop.SetWorkAreas({{0, 0, 1919, height - 1}});
        desktop.MoveMouse({1900, 5});
        // Opens the dialog with the mouse far away, only to learn where "Yes" appears.
        RunScript("callback\nkey Escape", ask, look);
        desktop.MoveMouse(yes);
        // Clicks without moving the mouse first. The click still has to close the dialog, but with
        // the answer no.
        EXPECT_FALSE(RunScript("click", ask)) << room;
    }
}

TEST_F(Dialogs, GrowWithTheirText) {
    VoString text;
    for (int i = 0; i < 60; ++i)
        text.Append("word ");
    const VoMessageDialogWindow::Button button{.content = kText};
    VoMessageDialogWindow dialog(window.get(), "Title", VoContentDataRef({.text = text}),
                                 VoStdBitmap::kNotice, {&button, 1});
    dialog.Show();
    desktop.ProcessEvents();
    const VoPoint info = dialog.Find("Info")->GetSize();
    // 60 words of 5 characters, at 8 by 12 pixels each, need an area of 28800 pixels.
    EXPECT_GE(info.x * info.y, 60 * 5 * 8 * 12) << "the whole text must be visible";
    EXPECT_LT(dialog.GetSize().x, 1000);
    // The bottom of a rectangle is its last row, so the button touches the lower edge of the
    // dialog.
    EXPECT_EQ(dialog.Find("ok")->GetRect().bottom, dialog.GetSize().y - 1);
    EXPECT_EQ(dialog.Find("Image")->GetPosition().x, 0);
}

TEST_F(Dialogs, WrapPathsThatAreWiderThanTheScreen) {
    desktop.SetWorkAreas({{0, 0, 399, 99}}); // smaller than a dialog usually is
    // Without spaces there is no word boundary at which the text could wrap.
    const VoContentDataRef path({.text = VoString::FromUTF8(std::string(400, 'x'))});
    const VoMessageDialogWindow::Button button{.content = kText};
    VoMessageDialogWindow message(window.get(), "Title", path, VoStdBitmap::kNotice, {&button, 1});
    VoEditTextDialog question(window.get(), path, "old", true);
    for (VoControl* dialog : {static_cast<VoControl*>(&message), static_cast<VoControl*>(&question)}) {
        dialog->Show();
        desktop.ProcessEvents();
        const VoPoint info = dialog->Find("Info")->GetSize();
        // The limits are 480 and 640 pixels. They come from a width of 1920, not from the work
        // area, which is only 400 wide.
        EXPECT_LT(dialog->GetSize().x, 1920 / 3);
        EXPECT_GE(dialog->GetSize().x, 1920 / 4);
        // Counts whole characters of 7 by 12 pixels. A label of 420 by 84 pixels would have 60
        // columns and 7 rows, which is room for 420 characters.
        EXPECT_GE(info.x / 7 * (info.y / 12), 400) << "the whole text must be visible";
    }
}

TEST_F(Dialogs, AskForText) {
    VoString text = "old";
    const auto run = [&](bool hasCancel) {
        // `text` is both the initial text and the result, so each run starts with what the last
        // accepted one left.
        return VoEditTextDialog::Run(kText, text, hasCancel, window.get(), {}, VoCharFilter::IntegerFilter);
    };
    EXPECT_TRUE(RunScript("type 1a2\nkey Enter", [&] { return run(true); }))
        << "typing must replace the selected old text";
    // The filter has dropped the "a".
    EXPECT_EQ(text, "12");
    EXPECT_FALSE(RunScript("type 7\nmove Cancel\nclick", [&] { return run(true); }));
    // Escape cancels even if the dialog has no "Cancel" button.
    EXPECT_FALSE(RunScript("type 7\nkey Escape", [&] { return run(false); }));
    EXPECT_EQ(text, "12");
    // "End" removes the selection, so the digit is appended to "12" instead of replacing it.
    EXPECT_TRUE(RunScript("key End\ntype 3\nmove Ok\nclick", [&] { return run(false); }));
    EXPECT_EQ(text, "123");
}

TEST_F(Dialogs, ReturnTheValuesOfTheirButtons) {
    const auto dialog = MakeWindow("dialog", {200, 100});
    const VoDialogButtons buttons(*dialog, true);
    buttons.layout.Place(VoAddDialogButton(*dialog, "process", VoDialogButtonKind::kProcess));
    const auto run = [&] { return dialog->ShowModal(window.get()); };
    EXPECT_EQ(RunScript("move okbutton\nclick", run), 1);
    // "Process" leaves the dialog open, otherwise the commands for the cancel button would be left
    // over.
    EXPECT_EQ(RunScript("move \"Process\"\nclick\nmove cancelbutton\nclick", run), 2);
}

TEST_F(Dialogs, ReportThatTheClipboardContainsNoText) {
    VoMemoryStream stream;
    stream.Write(std::as_bytes(std::span("x")));
    // The clipboard has data, but only in a format that isn't text.
    VoClipboard::SetData(stream, VoRegisterClipboardFormat("other"));
    VoEdit& edit = window->Add<VoEdit>("edit", "text");
    const auto paste = [&] {
        return edit.OnInputEvent({.kind = VoInputKind::kKeyDown, .modifiers = kVoControlHeld, .key = 'V'});
    };
    RunScript("move \"Close\"\nclick", paste);
    EXPECT_EQ(edit.GetText(), "text");
    // Removes the edit while its own OnInputEvent is still waiting for the message box. `edit` is
    // a dangling reference from here on.
    RunScript("callback\nkey Enter", paste, [&] { window->Remove(edit); });
}

TEST_F(Dialogs, OfferTheTextsOfAComboEdit) {
    // Replaces the fixture's window, which the constructor has already shown.
    window = MakeWindow("owner", {100, 20});
    VoEdit& edit = window->Add<VoComboEdit>("edit");
    edit.LoadXmlAttributes(ParseDescription(
        "<comboedit text='own'><items><item text='one'/><item text='two'/></items></comboedit>"));
    window->SetClientControl(&edit);
    window->Show();
    edit.SetFocus();
    int changes = 0;
    // Connected after the description is loaded, so only choices from the menu are counted.
    edit.GetChangeEvent().Connect(*window, [&] { ++changes; });
    const auto press = [&] {
        desktop.PressKey(kVoKeyDown);
        return true;
    };
    RunScript("move #1\nclick", press);
    EXPECT_EQ(edit.GetText(), "two");
    // Closing the menu without a choice must neither change the text nor send an event.
    RunScript("key Escape", press);
    EXPECT_EQ(edit.GetText(), "two");
    RunScript("move #0\nclick", [&] {
        user.Click(edit.Find("Menu")->GetPositionInWindow() + VoPoint{2, 2});
        return true;
    });
    EXPECT_EQ(edit.GetText(), "one");
    EXPECT_EQ(changes, 2);
    // An item without a text is an error.
    EXPECT_THROW(edit.LoadXmlAttributes(ParseDescription("<e><items><item/></items></e>")), VoException);
}
