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

const VoContentDataRef kText({.text = "What is it?", .alignment = VoAlignment::kLeftTop});

class Dialogs : public GuiTest {
protected:
    Dialogs() {
        window->Show();
        desktop.Settle();
    }
    /// Calls a function that shows a dialog, and uses the dialog as the script says. Its command "meanwhile"
    /// does what the host might do at the same time.
    template <class Function>
    auto Use(const char* script, Function show, std::function<void()> meanwhile = {}) {
        std::istringstream lines(script);
        VoHostScript person(desktop, lines, "script");
        person.AddCommand("meanwhile", [&](std::istringstream&) { meanwhile(); });
        desktop.SetInput(&person);
        const auto result = show();
        desktop.SetInput(nullptr);
        person.ThrowFailure();
        EXPECT_EQ(desktop.GetShownWindows().size(), 1U);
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
                          {"keyup Enter\nkey Escape", true, false}, // the key went down before
                          {"move \"Yes\"\nclick", false, true},
                          {"move \"No\"\nclick", true, false},
                          {"close", true, false}})
        EXPECT_EQ(Use(c.script, [&] { return VoShowQuestionBox(kText, window.get(), c.isYesDefault); }),
                  c.isYes)
            << c.script;
    EXPECT_EQ(kText->alignment, VoAlignment::kLeftTop);
}

TEST_F(Dialogs, OpenWithNoDangerUnderTheMouse) {
    const auto ask = [&] { return VoShowQuestionBox(kText, window.get(), false); };
    VoPoint yes;
    int height = 1080;
    const auto look = [&] {
        const VoControl& dialog = *desktop.GetActiveWindow();
        const VoRect frame = desktop.GetWindowRect(dialog), button = dialog.Find("yes")->GetRect();
        yes = VoPoint{frame.left, frame.top} + VoPoint{button.left + 5, button.top + 5};
        height = frame.GetHeight();
    };
    for (const char* room : {"below", "none"}) {
        desktop.SetWorkAreas({{0, 0, 1919, height - 1}});
        desktop.MoveMouse({1900, 5});
        Use("meanwhile\nkey Escape", ask, look);
        desktop.MoveMouse(yes);
        EXPECT_FALSE(Use("click\nkey Escape", ask)) << room;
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
    desktop.Settle();
    const VoPoint info = dialog.Find("Info")->GetSize();
    EXPECT_GE(info.x * info.y, 60 * 5 * 8 * 12) << "all of the text is to be seen";
    EXPECT_LT(dialog.GetSize().x, 1000);
    EXPECT_EQ(dialog.Find("ok")->GetRect().bottom, dialog.GetSize().y - 1);
    EXPECT_EQ(dialog.Find("Image")->GetPosition().x, 0);
}

TEST_F(Dialogs, BreakPathsThatAreWiderThanTheScreen) {
    desktop.SetWorkAreas({{0, 0, 399, 99}}); // of a small window on a screen
    const VoContentDataRef path({.text = VoString::FromUTF8(std::string(400, 'x'))});
    const VoMessageDialogWindow::Button button{.content = kText};
    VoMessageDialogWindow message(window.get(), "Title", path, VoStdBitmap::kNotice, {&button, 1});
    VoEditTextDialog question(window.get(), path, "old", true);
    for (VoControl* dialog : {static_cast<VoControl*>(&message), static_cast<VoControl*>(&question)}) {
        dialog->Show();
        desktop.Settle();
        const VoPoint info = dialog->Find("Info")->GetSize();
        EXPECT_LT(dialog->GetSize().x, 1920 / 3);
        EXPECT_GE(dialog->GetSize().x, 1920 / 4);
        EXPECT_GE(info.x / 7 * (info.y / 12), 400) << "all of the text is to be seen";
    }
}

TEST_F(Dialogs, AskForText) {
    VoString text = "old";
    const auto run = [&](bool hasCancel) {
        return VoEditTextDialog::Run(kText, text, hasCancel, window.get(), {}, VoCharFilter::IntegerFilter);
    };
    EXPECT_TRUE(Use("type 1a2\nkey Enter", [&] { return run(true); })) << "the old text was selected";
    EXPECT_EQ(text, "12");
    EXPECT_FALSE(Use("type 7\nmove Cancel\nclick", [&] { return run(true); }));
    EXPECT_FALSE(Use("type 7\nkey Escape", [&] { return run(false); }));
    EXPECT_EQ(text, "12");
    EXPECT_TRUE(Use("key End\ntype 3\nmove Ok\nclick", [&] { return run(false); }));
    EXPECT_EQ(text, "123");
}

TEST_F(Dialogs, HaveButtonsThatAnswer) {
    const auto dialog = MakeWindow("dialog", {200, 100});
    const VoDialogButtons buttons(*dialog, true);
    buttons.layout.Place(VoAddDialogButton(*dialog, "process", VoDialogButtonKind::kProcess));
    const auto run = [&] { return dialog->ShowModal(window.get()); };
    EXPECT_EQ(Use("move okbutton\nclick", run), 1);
    EXPECT_EQ(Use("move \"Process\"\nclick\nmove cancelbutton\nclick", run), 2);
}

TEST_F(Dialogs, TellThatTheClipboardHoldsNoText) {
    VoMemoryStream stream;
    stream.Write(std::as_bytes(std::span("x")));
    VoClipboard::SetData(stream, VoRegisterClipboardFormat("other"));
    VoEdit& edit = window->Add<VoEdit>("edit", "text");
    const auto paste = [&] {
        return edit.OnInputEvent({.kind = VoInputKind::kKeyDown, .modifiers = kVoControlHeld, .key = 'V'});
    };
    Use("move \"Close\"\nclick", paste);
    EXPECT_EQ(edit.GetText(), "text");
    Use("meanwhile\nkey Enter", paste, [&] { window->Remove(edit); });
}

TEST_F(Dialogs, ChooseReadyTexts) {
    window = MakeWindow("owner", {100, 20});
    VoEdit& edit = window->Add<VoComboEdit>("edit");
    edit.LoadXmlAttributes(
        Described("<comboedit text='own'><items><item text='one'/><item text='two'/></items></comboedit>"));
    window->SetClientControl(&edit);
    window->Show();
    edit.SetFocus();
    int changes = 0;
    edit.GetChangeEvent().Connect(*window, [&] { ++changes; });
    const auto press = [&] {
        desktop.PressKey(kVoKeyDown);
        return true;
    };
    Use("move #1\nclick", press);
    EXPECT_EQ(edit.GetText(), "two");
    Use("key Escape", press);
    EXPECT_EQ(edit.GetText(), "two");
    Use("move #0\nclick", [&] {
        hands.Click(edit.Find("Menu")->GetPositionInWindow() + VoPoint{2, 2});
        return true;
    });
    EXPECT_EQ(edit.GetText(), "one");
    EXPECT_EQ(changes, 2);
    EXPECT_THROW(edit.LoadXmlAttributes(Described("<e><items><item/></items></e>")), VoException);
}
