/*
 * Saves and loads the state of a check box by a script that uses the buttons and their file
 * dialogs. A cancelled dialog or an invalid file must leave the state alone, and only a successful
 * load counts as a change.
 */
#include "gui/editors/clipboard_io_manager.h"

#include "gui/controls/check_box.h"
#include "gui/dialogs/file_test.h"
#include "support/environment.h"

TEST_F(Files, StoreTheStatesOfControls) {
    // Keeps anything written to the configuration folder away from the user's own files.
    const VoEnvironmentVariable config("XDG_CONFIG_HOME", folder / "config");
    auto& box = Show<VoCheckBox>();
    box.SetMinimalClientSize({100, 50});
    window->ResetStyleSizes();
    VoClipboardIOManager manager(box, {"vobox", {"Box", {"vobox"}}});
    manager.CreateButtons(false, true);
    int changes = 0;
    manager.GetChangeEvent().Connect(*window, [&] { ++changes; });

    const std::string openFolder = "move path\nclick\nkey Ctrl+A\ntype " + root.ToUTF8() + "\nkey Enter\n";
    box.SetState(VoCheckBoxState::kOn);
    // Types only "on", so saving has to add the ending ".vobox".
    RunScript("move save\nclick\n" + openFolder + "move filename\nclick\ntype on\nmove ok\nclick");
    EXPECT_EQ(ReadWholeFile(folder / "root/on.vobox"), FormatXML(ParseDescription("<vobox check='1'/>")));

    box.SetState(VoCheckBoxState::kOff);
    const std::string load = "move load\nclick\n" + openFolder + "move \"on\"\nclick\n";
    RunScript(load + "move cancel\nclick");
    EXPECT_EQ(box.GetState(), VoCheckBoxState::kOff);
    RunScript(load + "move ok\nclick");
    EXPECT_EQ(box.GetState(), VoCheckBoxState::kOn);
    EXPECT_EQ(changes, 1);

    WriteWholeFile(folder / "root/on.vobox", "no document");
    RunScript(load + "move ok\nclick\nmove \"Close\"\nclick");
    EXPECT_EQ(box.GetState(), VoCheckBoxState::kOn);
    EXPECT_EQ(changes, 1);
}
