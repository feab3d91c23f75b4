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
    ~ColorTest() override { window.reset(); }

    template <class Control>
    Control& Show(const char* description) {
        VoCreateChildren(*window, Described(description));
        auto& control = static_cast<Control&>(*window->GetChildren().back());
        control.GetChangeEvent().Connect(*window, [this] { ++changes; });
        window->SetClientControl(&control);
        window->Show();
        desktop.Settle();
        return control;
    }
    /// Uses the windows as the script says. Its command "meanwhile" does what the host might do.
    void Use(const std::string& lines, std::function<void()> meanwhile = {}) {
        std::istringstream stream(lines);
        VoHostScript person(desktop, stream, "script");
        person.AddCommand("meanwhile", [&](std::istringstream&) { meanwhile(); });
        desktop.SetInput(&person);
        while (person.HandleNext())
            desktop.Settle();
        desktop.SetInput(nullptr);
        person.ThrowFailure();
        EXPECT_EQ(desktop.GetShownWindows().size(), 1U) << "after " << lines;
    }
    static std::string TextOf(const VoControl& control, const VoString& name) {
        return control.Find(name)->GetShownText().ToUTF8();
    }
    static std::string HexOf(VoColor color) { return VoColorToHexText(color).ToUTF8(); }

    void Write(const char* presets) { WriteWholeFile(file, ContentOf(Described(presets))); }

    VoTemporaryFolder folder;
    std::string file = folder / "vocolorpresets.xml";
    VoEnvironmentVariable config{"XDG_CONFIG_HOME", folder.GetPath()};
    std::unique_ptr<VoWindow> window = MakeWindow("owner", {600, 400});
    int changes = 0;
};

} // namespace

TEST_F(ColorTest, IsPickedByMouse) {
    auto& editor = Show<VoColorEditor>("<w><coloreditor color='FF000080'/></w>");
    const auto hsv = [&] {
        return TextOf(editor, "Hue") + " " + TextOf(editor, "Saturation") + " " + TextOf(editor, "Value");
    };
    EXPECT_EQ(hsv(), "0 255 255");
    Use("move field 100 155\nclick");
    EXPECT_EQ(hsv(), "0 100 100");
    Use("move field 280 170\npress\nmove field 280 -20\nrelease");
    EXPECT_EQ(hsv(), "255 100 100") << "held to the edge of the strip";
    Use("move field 260 155\nclick\nmove field 10 10");
    EXPECT_EQ(hsv(), "255 255 100") << "the gap belongs to the plane, and a mere move picks nothing";
    Use("move Valuelabel\nclick\nmove field 20 55\nclick\nmove field 290 0\nclick");
    EXPECT_EQ(hsv(), "20 200 255");
    EXPECT_EQ(changes, 6);
    EXPECT_EQ(editor.GetColor(), VoHsvToRgb({20, 200, 255}, 0x80));
}

TEST_F(ColorTest, IsSteppedThroughEveryHue) {
    auto& editor = Show<VoColorEditor>("<w><coloreditor color='FF0000'/></w>");
    VoColor bound(0xff00ff00);
    editor.BindColor(&bound);
    EXPECT_EQ(TextOf(editor, "Hue"), "85");
    std::string steps = "move Hue\n";
    for (int i = 0; i < 20; ++i)
        steps += "wheel 120\n";
    Use(steps);
    EXPECT_EQ(TextOf(editor, "Hue"), "105");
    EXPECT_EQ(bound, VoHsvToRgb({105, 255, 255}));
    editor.SetColor(VoColor(0xff000000));
    EXPECT_EQ(bound, VoColor(0xff000000));
    EXPECT_EQ(TextOf(editor, "Hue") + " " + TextOf(editor, "Saturation"), "105 255") << "black has none";
}

TEST_F(ColorTest, IsTyped) {
    auto& editor = Show<VoColorEditor>("<w><coloreditor/></w>");
    EXPECT_EQ(HexOf(editor.GetColor()) + TextOf(editor, "hex"), "FFFFFFFF");
    Use("move hex\nclick\ntype 0a14ff\nkey Enter");
    EXPECT_EQ(TextOf(editor, "hex"), "0A14FFFF");
    Use("key Ctrl+A\ntype blue\nkey Enter"); // no colour
    EXPECT_EQ(TextOf(editor, "hex"), "0A14FFFF");
    Use("key Ctrl+A\ntype #0a14ff\nkey Enter");
    EXPECT_EQ(TextOf(editor, "hex"), "0A14FFFF");
    EXPECT_EQ(TextOf(editor, "Red"), "10");
    EXPECT_EQ(changes, 2);
}

TEST_F(ColorTest, TravelsThroughTheClipboard) {
    auto& editor = Show<VoColorEditor>("<w><coloreditor color='0A141E28'/></w>");
    VoClipboard::SetText("no colour");
    Use("move paste\nclick\nmove \"Close\"\nclick");
    EXPECT_EQ(changes, 0);

    Use("move copy\nclick");
    VoXMLItem copied;
    copied.ReadFromClipboard(VoRegisterClipboardFormat("vocolor"));
    EXPECT_EQ(copied.GetName(), "vocolor");
    EXPECT_EQ(copied.GetAttribute("color"), "0A141E28");

    editor.SetColor(VoColor(0xffffffff));
    Use("move paste\nclick");
    EXPECT_EQ(HexOf(editor.GetColor()), "0A141E28");
    EXPECT_EQ(changes, 1);
}

TEST_F(ColorTest, IsKeptWithItsWindow) {
    auto& editor = Show<VoColorEditor>("<w><coloreditor id='c' color='0A141E28'/></w>");
    VoXMLItem state;
    window->SaveState(state);
    editor.SetColor(VoColor(0xffffffff));
    window->LoadState(state);
    EXPECT_EQ(HexOf(editor.GetColor()), "0A141E28");

    VoColorEditor chooser(nullptr, "chooser");
    chooser.LoadState(*state.FindSubItem("c"));
    EXPECT_EQ(HexOf(chooser.GetColor()), "FFFFFFFF")
        << "it shows the colour of a button, not the one chosen last";
}

TEST_F(ColorTest, IsChosenInAWindow) {
    auto& button = Show<VoColorSelectButton>("<w><colorselectbutton id='c'/></w>");
    EXPECT_EQ(HexOf(button.GetColor()), "000000FF");
    VoColor bound(0x80102030);
    button.BindColor(&bound);
    VoColor during;
    const std::string typeColor = "move c\nclick\nmove hex\nclick\nkey Ctrl+A\ntype 0A141E28\nkey Enter\n";
    Use(typeColor + "meanwhile\nkey Escape", [&] { during = bound; });
    EXPECT_EQ(HexOf(during), "0A141E28");
    EXPECT_EQ(bound, VoColor(0x80102030));
    EXPECT_EQ(changes, 2);

    Use(typeColor + "move buttonok\nclick");
    EXPECT_EQ(HexOf(bound), "0A141E28");
    VoXMLItem state;
    button.SaveState(state);
    button.SetColor({});
    button.LoadState(state);
    EXPECT_EQ(HexOf(bound), "0A141E28");

    // Also without Enter, if it is a colour.
    const std::string type = "move c\nclick\nmove hex\nclick\nkey Ctrl+A\ntype ",
                      accept = "\nmove buttonok\nclick";
    Use(type + "102030" + accept);
    Use(type + "blue" + accept);
    Use(type + "405060\nkey Escape");
    EXPECT_EQ(HexOf(bound), "102030FF");

    Use(typeColor + "meanwhile\nmove buttonok\nclick", [&] { window->Remove(button); });
}

TEST_F(ColorTest, HasPresets) {
    auto& editor = Show<VoColorEditor>("<w><coloreditor color='0A141E28'/></w>");
    Use("move presetbutton\nclick\nmove delete\nclick\nmove add\nclick");
    EXPECT_EQ(
        ReadWholeFile(file),
        ContentOf(Described("<vocolorpresetspresets><preset value='0A141E28'/></vocolorpresetspresets>")));
    Write("<own><preset value='FF0000'/><note>mine</note><preset value='00FF00'/></own>");
    Use("move presetbutton\nclick\nmove add\nclick");

    // The second one is applied, the third one accepted.
    Use("move presetbutton\nclick\nmove listbox#1\ndoubleclick\nkey Escape");
    EXPECT_EQ(HexOf(editor.GetColor()), "00FF00FF");
    Use("move presetbutton\nclick\nmove listbox#2\nclick\nmove okbutton\nclick");
    EXPECT_EQ(HexOf(editor.GetColor()), "0A141E28");
    Use("move presetbutton\nclick\nmove listbox#0\nclick\nmove cancelbutton\nclick");
    EXPECT_EQ(HexOf(editor.GetColor()), "0A141E28");
    EXPECT_EQ(changes, 2);

    // Somebody else deletes the first one meanwhile.
    Use("move presetbutton\nclick\nmove listbox#1\nclick\nmeanwhile\nmove delete\nclick\nmove \"Yes\"\nclick",
        [&] { Write("<own><note>mine</note><preset value='00FF00'/></own>"); });
    const VoXMLItem rest = ItemOf(ReadWholeFile(file));
    ASSERT_EQ(rest.GetSubItems().size(), 1U);
    EXPECT_EQ(rest.GetSubItems()[0]->GetText(), "mine");
}

TEST_F(ColorTest, PresetsAreNeverLost) {
    auto& editor = Show<VoColorEditor>("<w><coloreditor color='0A141E28'/></w>");
    const std::string broken = "<presets><preset value='FF0000'";
    WriteWholeFile(file, broken);
    const std::string close = "move \"Close\"\nclick\n";
    Use("move presetbutton\nclick\n" + close + "move add\nclick\n" + close);
    EXPECT_EQ(ReadWholeFile(file), broken);

    Write("<own><preset value='FF0000'/></own>");
    const std::string whole = ReadWholeFile(file);
    // What can't be saved stays, in the list as well.
    namespace fs = std::filesystem;
    const fs::path away = folder / "away";
    Use("move presetbutton\nclick\nmove add\nmeanwhile\nclick\n" + close +
            "move delete\nclick\nmove \"Yes\"\nclick\n" + close + "move listbox#0\ndoubleclick",
        [&] {
            fs::rename(file, away);
            fs::create_directory(file);
        });
    EXPECT_EQ(ReadWholeFile(away), whole);
    EXPECT_EQ(HexOf(editor.GetColor()), "FF0000FF");

    std::filesystem::remove(file);
    Use("move presetbutton\nclick\nmeanwhile\nmove add\nclick\nmove okbutton\nclick",
        [&] { window->Remove(editor); });
    EXPECT_FALSE(std::filesystem::exists(file));
}
