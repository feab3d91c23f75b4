#include "gui/editors/clipboard_io_manager.h"

#include "gui/controls/check_box.h"
#include "gui/dialogs/files.h"
#include "support/environment.h"

TEST_F(Files, KeepStatesOfControls) {
    const VoEnvironmentVariable config("XDG_CONFIG_HOME", folder / "config");
    auto& box = Show<VoCheckBox>();
    box.SetMinimalClientSize({100, 50});
    window->ResetStyleSizes();
    VoClipboardIOManager manager(box, {"vobox", {"Box", {"vobox"}}});
    manager.CreateButtons(false, true);
    int changes = 0;
    manager.GetChangeEvent().Connect(*window, [&] { ++changes; });

    const std::string goThere = "move path\nclick\nkey Ctrl+A\ntype " + root.ToUTF8() + "\nkey Enter\n";
    box.SetState(VoCheckBoxState::kOn);
    Use("move save\nclick\n" + goThere + "move filename\nclick\ntype on\nmove ok\nclick");
    EXPECT_EQ(ReadWholeFile(folder / "root/on.vobox"), ContentOf(Described("<vobox check='1'/>")));

    box.SetState(VoCheckBoxState::kOff);
    const std::string load = "move load\nclick\n" + goThere + "move \"on\"\nclick\n";
    Use(load + "move cancel\nclick");
    EXPECT_EQ(box.GetState(), VoCheckBoxState::kOff);
    Use(load + "move ok\nclick");
    EXPECT_EQ(box.GetState(), VoCheckBoxState::kOn);
    EXPECT_EQ(changes, 1);

    WriteWholeFile(folder / "root/on.vobox", "no document");
    Use(load + "move ok\nclick\nmove \"Close\"\nclick");
    EXPECT_EQ(box.GetState(), VoCheckBoxState::kOn);
    EXPECT_EQ(changes, 1);
}
