/*
 * Tests the color editor, the button that opens it in a window, and the window with the presets.
 * Each test creates a control with `Show`, runs scripts and compares colors, texts and `changes`,
 * which counts change events over the whole test. The presets are in a file in the configuration
 * folder, which the fixture redirects to a temporary one. Texts give a color as red, green, blue
 * and alpha, but the numbers passed to `VoColor` start with alpha.
 */
#include "gui/editors/color_editor.h"

#include "core/clipboard/clipboard.h"
#include "graphics/color_text.h"
#include "gui/description/loader.h"
#include "gui/editors/color_select_button.h"
#include "host/window/script.h"
#include "support/environment.h"
#include "support/gui_test.h"
#include "support/temporary_folder.h"

#include <filesystem>

namespace {

class ColorTest : public GuiTest {
protected:
    // The handlers connected by `Show` increase `changes`. As the last member it would be
    // destroyed before the window, so the window has to go first.
    ~ColorTest() override { window.reset(); }

    template <class Control>
    Control& Show(const char* description) {
        VoCreateChildren(*window, ParseDescription(description));
        // The last child of the description must really be a `Control`, because the cast isn't
        // checked.
        auto& control = static_cast<Control&>(*window->GetChildren().back());
        // Connected after the control has got its first color, so `changes` starts at 0.
        control.GetChangeEvent().Connect(*window, [this] { ++changes; });
        window->SetClientControl(&control);
        window->Show();
        desktop.ProcessEvents();
        return control;
    }
    /// Simulates the user's input that the script describes. Its command "callback" calls `callback`, for
    /// example to destroy a control while a dialog is open.
    void RunScript(const std::string& lines, std::function<void()> callback = {}) {
        std::istringstream stream(lines);
        VoHostScript script(desktop, stream, "script");
        // A script with this command needs a function, because calling an empty one throws.
        script.AddCommand("callback", [&](std::istringstream&) { callback(); });
        // Only the owner window may be left, so each script has to close what it opens.
        script.SetFinishHandler(
            [&] { EXPECT_EQ(desktop.GetVisibleWindows().size(), 1U) << "after " << lines; });
        desktop.SetInputSource(&script);
        while (script.HandleNextInput())
            desktop.ProcessEvents();
        // Comes before the line that may throw, so that the desktop doesn't keep a pointer to the
        // local script.
        desktop.SetInputSource(nullptr);
        script.ThrowIfFailed();
    }
    static std::string GetText(const VoControl& control, const VoString& name) {
        return control.Find(name)->GetDisplayText().ToUTF8();
    }
    // Puts alpha last: 0xff102030 becomes "102030FF".
    static std::string ToHex(VoColor color) { return VoColorToHexText(color).ToUTF8(); }

    void WritePresets(const char* presets) { WriteWholeFile(file, FormatXML(ParseDescription(presets))); }

    // The order of the members matters: the path and the variable need `folder`, and the variable
    // must be set before the window is made.
    VoTemporaryFolder folder;
    std::string file = folder / "vocolorpresets.xml";
    VoEnvironmentVariable config{"XDG_CONFIG_HOME", folder.GetPath()};
    std::unique_ptr<VoWindow> window = MakeWindow("owner", {600, 400});
    int changes = 0;
};

} // namespace

TEST_F(ColorTest, PicksColorsByMouse) {
    auto& editor = Show<VoColorEditor>("<w><coloreditor color='FF000080'/></w>");
    const auto hsv = [&] {
        return GetText(editor, "Hue") + " " + GetText(editor, "Saturation") + " " + GetText(editor, "Value");
    };
    EXPECT_EQ(hsv(), "0 255 255");
    // In the plane, x is the saturation, and the value grows upwards: 255 - 155 = 100.
    RunScript("move field 100 155\nclick");
    EXPECT_EQ(hsv(), "0 100 100");
    // The strip at x 280 sets the hue. Pressing at y 170 gives 255 - 170 = 85, and dragging above
    // the top stops at 255.
    RunScript("move field 280 170\npress\nmove field 280 -20\nrelease");
    EXPECT_EQ(hsv(), "255 100 100") << "the drag is clamped to the end of the strip";
    RunScript("move field 260 155\nclick\nmove field 10 10");
    EXPECT_EQ(hsv(), "255 255 100")
        << "a click in the gap belongs to the plane, and moving without a button picks nothing";
    // After a click on this label the strip sets the value, and the plane sets hue and saturation:
    // x 20 is the hue, 255 - 55 = 200 the saturation, and y 0 gives the value 255.
    RunScript("move Valuelabel\nclick\nmove field 20 55\nclick\nmove field 290 0\nclick");
    EXPECT_EQ(hsv(), "20 200 255");
    // Four clicks in the field, one press and one drag make six. The label and the move without a
    // button don't count.
    EXPECT_EQ(changes, 6);
    EXPECT_EQ(editor.GetColor(), VoHsvToRgb({20, 200, 255}, 0x80));
}

TEST_F(ColorTest, StepsThroughEveryHueWithoutRounding) {
    auto& editor = Show<VoColorEditor>("<w><coloreditor color='FF0000'/></w>");
    VoColor bound(0xff00ff00);
    // The editor takes over the bound color. Green is a third of the way around the circle: 255 /
    // 3 = 85.
    editor.BindColor(&bound);
    EXPECT_EQ(GetText(editor, "Hue"), "85");
    std::string steps = "move Hue\n";
    // Each notch adds 1, so 85 becomes 105. Steps could get lost if the hue were derived from the
    // rounded color each time.
    for (int i = 0; i < 20; ++i)
        steps += "wheel 120\n";
    RunScript(steps);
    EXPECT_EQ(GetText(editor, "Hue"), "105");
    EXPECT_EQ(bound, VoHsvToRgb({105, 255, 255}));
    // Black has no hue or saturation, so the editor can't derive them from the color.
    editor.SetColor(VoColor(0xff000000));
    EXPECT_EQ(bound, VoColor(0xff000000));
    EXPECT_EQ(GetText(editor, "Hue") + " " + GetText(editor, "Saturation"), "105 255")
        << "black must keep the old hue and saturation";
}

TEST_F(ColorTest, AcceptsTypedColors) {
    auto& editor = Show<VoColorEditor>("<w><coloreditor/></w>");
    // `ToHex` alone gives eight digits, so the edit must be empty at first.
    EXPECT_EQ(ToHex(editor.GetColor()) + GetText(editor, "hex"), "FFFFFFFF");
    // Six digits mean an opaque color, so FF is added.
    RunScript("move hex\nclick\ntype 0a14ff\nkey Enter");
    EXPECT_EQ(GetText(editor, "hex"), "0A14FFFF");
    RunScript("key Ctrl+A\ntype blue\nkey Enter"); // not a color
    EXPECT_EQ(GetText(editor, "hex"), "0A14FFFF");
    RunScript("key Ctrl+A\ntype #0a14ff\nkey Enter");
    EXPECT_EQ(GetText(editor, "hex"), "0A14FFFF");
    EXPECT_EQ(GetText(editor, "Red"), "10");
    // Both valid entries count, although they name the same color.
    EXPECT_EQ(changes, 2);
}

TEST_F(ColorTest, CopiesAndPastesColors) {
    auto& editor = Show<VoColorEditor>("<w><coloreditor color='0A141E28'/></w>");
    VoClipboard::SetText("no colour");
    RunScript("move paste\nclick\nmove \"Close\"\nclick");
    EXPECT_EQ(changes, 0);

    RunScript("move copy\nclick");
    VoXMLItem copied;
    copied.ReadFromClipboard(VoRegisterClipboardFormat("vocolor"));
    EXPECT_EQ(copied.GetName(), "vocolor");
    EXPECT_EQ(copied.GetAttribute("color"), "0A141E28");

    // Makes the effect of pasting visible and doesn't count as a change.
    editor.SetColor(VoColor(0xffffffff));
    RunScript("move paste\nclick");
    EXPECT_EQ(ToHex(editor.GetColor()), "0A141E28");
    EXPECT_EQ(changes, 1);
}

TEST_F(ColorTest, SavesItsColorWithItsWindow) {
    auto& editor = Show<VoColorEditor>("<w><coloreditor id='c' color='0A141E28'/></w>");
    VoXMLItem state;
    window->SaveState(state);
    editor.SetColor(VoColor(0xffffffff));
    window->LoadState(state);
    EXPECT_EQ(ToHex(editor.GetColor()), "0A141E28");

    VoColorEditor chooser(nullptr, "chooser");
    chooser.LoadState(*state.FindSubItem("c"));
    EXPECT_EQ(ToHex(chooser.GetColor()), "FFFFFFFF") << "an editor window must ignore the saved color";
}

TEST_F(ColorTest, ButtonsChangeTheirColorInAWindow) {
    auto& button = Show<VoColorSelectButton>("<w><colorselectbutton id='c'/></w>");
    EXPECT_EQ(ToHex(button.GetColor()), "000000FF");
    VoColor bound(0x80102030);
    button.BindColor(&bound);
    VoColor colorWhileOpen;
    const std::string typeColor = "move c\nclick\nmove hex\nclick\nkey Ctrl+A\ntype 0A141E28\nkey Enter\n";
    // The bound color follows the input while the window is open, and Escape restores the old
    // color. These are the two changes.
    RunScript(typeColor + "callback\nkey Escape", [&] { colorWhileOpen = bound; });
    EXPECT_EQ(ToHex(colorWhileOpen), "0A141E28");
    EXPECT_EQ(bound, VoColor(0x80102030));
    EXPECT_EQ(changes, 2);

    RunScript(typeColor + "move buttonok\nclick");
    EXPECT_EQ(ToHex(bound), "0A141E28");
    VoXMLItem state;
    button.SaveState(state);
    // Sets another color first, so that loading has to restore it in `bound` too.
    button.SetColor({});
    button.LoadState(state);
    EXPECT_EQ(ToHex(bound), "0A141E28");

    // The "OK" button also applies a color that was typed without Enter, and ignores other texts.
    const std::string type = "move c\nclick\nmove hex\nclick\nkey Ctrl+A\ntype ",
                      accept = "\nmove buttonok\nclick";
    // Only the first of these three scripts changes the color, because Escape discards 405060.
    RunScript(type + "102030" + accept);
    RunScript(type + "blue" + accept);
    RunScript(type + "405060\nkey Escape");
    EXPECT_EQ(ToHex(bound), "102030FF");

    // The button no longer exists when "OK" is clicked, and the color window must cope with that.
    RunScript(typeColor + "callback\nmove buttonok\nclick", [&] { window->Remove(button); });
}

TEST_F(ColorTest, AppliesAddsAndDeletesPresets) {
    auto& editor = Show<VoColorEditor>("<w><coloreditor color='0A141E28'/></w>");
    // Without presets, "delete" doesn't even ask a question. A successful "add" closes the window,
    // so the script can end there.
    RunScript("move presetbutton\nclick\nmove delete\nclick\nmove add\nclick");
    EXPECT_EQ(ReadWholeFile(file),
              FormatXML(ParseDescription(
                  "<vocolorpresetspresets><preset value='0A141E28'/></vocolorpresetspresets>")));
    // The note isn't a preset. It must be kept, and the list doesn't count it, so row 1 is 00FF00.
    WritePresets("<own><preset value='FF0000'/><note>mine</note><preset value='00FF00'/></own>");
    RunScript("move presetbutton\nclick\nmove add\nclick");

    // A double click applies the second preset, and the "OK" button applies the third one. "Cancel" applies
    // nothing.
    RunScript("move presetbutton\nclick\nmove listbox#1\ndoubleclick\nkey Escape");
    EXPECT_EQ(ToHex(editor.GetColor()), "00FF00FF");
    RunScript("move presetbutton\nclick\nmove listbox#2\nclick\nmove okbutton\nclick");
    EXPECT_EQ(ToHex(editor.GetColor()), "0A141E28");
    RunScript("move presetbutton\nclick\nmove listbox#0\nclick\nmove cancelbutton\nclick");
    EXPECT_EQ(ToHex(editor.GetColor()), "0A141E28");
    EXPECT_EQ(changes, 2);

    // Another program removes the first preset while the window is open. The user must still be able to
    // delete the second one.
    RunScript(
        "move presetbutton\nclick\nmove listbox#1\nclick\ncallback\nmove delete\nclick\nmove \"Yes\"\nclick\n"
        "key Escape",
        [&] { WritePresets("<own><note>mine</note><preset value='00FF00'/></own>"); });
    // The selected preset was the second in the window but is the first in the new file, so its
    // old position can't be used to find it.
    const VoXMLItem remaining = ParseXML(ReadWholeFile(file));
    ASSERT_EQ(remaining.GetSubItems().size(), 1U);
    EXPECT_EQ(remaining.GetSubItems()[0]->GetText(), "mine");
}

TEST_F(ColorTest, PresetsAreNeverLost) {
    auto& editor = Show<VoColorEditor>("<w><coloreditor color='0A141E28'/></w>");
    const std::string broken = "<presets><preset value='FF0000'";
    WriteWholeFile(file, broken);
    const std::string close = "move \"Close\"\nclick\n";
    // Opening the window and adding a preset both show an error, so there are two messages to
    // close before Escape closes the window.
    RunScript("move presetbutton\nclick\n" + close + "move add\nclick\n" + close + "key Escape");
    EXPECT_EQ(ReadWholeFile(file), broken);

    WritePresets("<own><preset value='FF0000'/></own>");
    const std::string content = ReadWholeFile(file);
    // If the file can't be written, presets are neither added nor deleted, and the list stays the same.
    namespace fs = std::filesystem;
    const fs::path movedFile = folder / "away";
    RunScript("move presetbutton\nclick\nmove add\ncallback\nclick\n" + close +
                  "move delete\nclick\nmove \"Yes\"\nclick\n" + close +
                  "move listbox#0\ndoubleclick\nkey Escape",
              [&] {
                  // A folder in place of the file makes writing fail even for root, whom missing
                  // rights wouldn't stop.
                  fs::rename(file, movedFile);
                  fs::create_directory(file);
              });
    EXPECT_EQ(ReadWholeFile(movedFile), content);
    EXPECT_EQ(ToHex(editor.GetColor()), "FF0000FF");

    // Removes the obstacle, so that a file found at the end could only come from the next script.
    std::filesystem::remove(file);
    // Without the editor, neither "add" nor "OK" may have an effect.
    RunScript("move presetbutton\nclick\ncallback\nmove add\nclick\nmove okbutton\nclick",
              [&] { window->Remove(editor); });
    EXPECT_FALSE(std::filesystem::exists(file));
}
