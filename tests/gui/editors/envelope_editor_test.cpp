/*
 * Runs the envelope editor twice with scripted input and checks the preset file between the runs.
 * The first run adds the editor's envelope as a preset. The test then extends that XML with two
 * handmade presets and saves it to the same path, from which the second run picks one.
 */
#include "gui/editors/envelope_editor.h"

#include "gui/dialogs/file_test.h"
#include "support/environment.h"

TEST_F(Files, StoreEnvelopePresets) {
    const VoEnvironmentVariable config("XDG_CONFIG_HOME", folder.GetPath());
    VoEnvelopeData envelope;
    envelope.xMax = 1.0 / 3;
    envelope.AddEndPoints(0.25, 0.5);
    VoEnvelopeEditor editor("editor", "Envelope", envelope);
    editor.GetOptions().autoSaveState = false;
    window->Show();

    RunDialog("move presetbutton\nclick\nmove add\nclick\nkey Escape", editor);
    const fs::path file = folder / "voenvelopepresets.xml";
    VoXMLItem presets = ParseXML(ReadWholeFile(file));
    const auto added = presets.GetSubItems();
    ASSERT_EQ(added.size(), 1U);
    EXPECT_EQ(added[0]->GetAttribute("maxx"), "0.3333");
    EXPECT_EQ(added[0]->GetSubItems().size(), 2U);

    // Adds a preset for another range, which must not be listed, and one with a point outside of its range.
    presets.AppendSubItem("preset").SetAttribute("maxx", "1");
    VoXMLItem& other = presets.AppendSubItem("preset");
    other.SetAttribute("miny", "0");
    other.AppendSubItem("Point").SetAttribute("x", "7");
    presets.SaveToFile(ToVoPath(file));
    RunDialog("move presetbutton\nclick\nmove listbox#1\nclick\nmove okbutton\nclick\nmove okbutton\nclick",
              editor);
    // The stored preset has two points, so a single point proves that the handmade one was loaded.
    ASSERT_EQ(editor.GetData().points.size(), 1U);
    // Its x of 7 is limited to the editor's own maximum of 1/3.
    EXPECT_EQ(editor.GetData().points[0].x, 1.0 / 3);
    EXPECT_EQ(editor.GetModalResult(), 1);
}
