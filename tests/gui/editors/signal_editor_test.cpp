/*
 * Checks that an editor, its VoSignalGenerator and its change event stay in step when the user
 * moves trackers, picks from the menu, edits the envelope or loads a state. The fixture's editor
 * works on a generator outside of it, so the tests can read results there and also change it
 * behind the editor's back. Such direct writes send no event, and after setting the envelope
 * depth, Rebuild has to be called.
 */
#include "gui/editors/signal_editor.h"

#include "gui/controls/tracker.h"
#include "support/desktop_actions.h"
#include "support/expect_error.h"
#include "support/gui_test.h"

namespace {

class SignalGeneratorEditor : public GuiTest {
protected:
    SignalGeneratorEditor() {
        window->SetClientControl(&editor);
        window->SetSize({400, 200});
        window->Show();
        editor.GetChangeEvent().Connect(listener, [this] { ++changes; });
        desktop.ProcessEvents();
    }
    VoString GetText(const VoString& tracker) { return editor.Find(tracker)->GetDisplayText(); }

    // Declared before the window, so it outlives the editor that is given a pointer to it.
    VoSignalGenerator generator;
    std::unique_ptr<VoWindow> window = MakeWindow();
    VoSignalGeneratorEditor& editor = window->Add<VoSignalGeneratorEditor>("editor", &generator);
    VoEventTarget listener;
    int changes = 0;
};

} // namespace

TEST_F(SignalGeneratorEditor, MixesShapes) {
    EXPECT_EQ(GetText("Shape"), VoString("Sine"));
    auto& shape = dynamic_cast<VoTracker&>(*editor.Find("Shape"));
    // Positions run from 0 to 15. Position 2.3 is 70% of shape 2 and 30% of shape 3.
    shape.SetNormalizedValue(2.3 / 15);
    desktop.ProcessEvents();
    EXPECT_EQ(GetText("Shape"), VoString("70% Sine power 8, 30% Sine power 4"));
    EXPECT_NEAR(generator.wave.fraction, 0.3, 1e-9) << "the waveform must be rebuilt";
    EXPECT_EQ(changes, 1);
    dynamic_cast<VoTracker&>(*editor.Find("EnvelopeDepth")).SetNormalizedValue(1);
    desktop.ProcessEvents();
    EXPECT_EQ(generator.ValueAtPhase(0.125), 0.5) << "the custom shape is a straight line";
    EXPECT_EQ(changes, 2);
}

TEST_F(SignalGeneratorEditor, OffersShapesInAMenu) {
    for (const VoClick button : {VoClick::kLeft, VoClick::kRight}) {
        // Without this, the second pass could succeed with the 15 that the first one left.
        generator.position = 2;
        // The actions have to be ready before the click, because they run while the menu is open.
        const DesktopActions actions(desktop, {[&] {
                                         desktop.PressKey(kVoKeyEnd);
                                         desktop.PressKey(kVoKeyEnter);
                                     }});
        user.Click({200, 150}, 0, button);
        EXPECT_EQ(generator.position, 15);
        EXPECT_EQ(GetText("Shape"), VoString("Mess"));
    }
    EXPECT_EQ(changes, 2);
    const DesktopActions actions(desktop, {[&] { desktop.PressKey(kVoKeyEscape); }});
    user.Click({200, 150});
    EXPECT_EQ(generator.position, 15);
    EXPECT_EQ(changes, 2) << "Escape chooses nothing";
}

TEST_F(SignalGeneratorEditor, ReadsDescriptionsAndSavesItsState) {
    // Without a generator to edit, the editor uses one of its own, which GetGenerator returns.
    VoSignalGeneratorEditor standalone(nullptr);
    standalone.LoadXmlAttributes(ParseDescription("<signalgeneratoreditor type='saw'/>"));
    EXPECT_EQ(standalone.Find("Shape")->GetDisplayText(), VoString("Saw"));
    EXPECT_EQ(standalone.GetGenerator().ValueAtPhase(0), 1) << "the waveform must be rebuilt, too";
    ExpectError(
        [&] { standalone.LoadXmlAttributes(ParseDescription("<signalgeneratoreditor type='Square'/>")); },
        "Invalid VoSignalShapes identifier to parse (Square).");
    VoXMLItem state("state");
    standalone.SaveState(state);
    editor.LoadState(state);
    EXPECT_EQ(GetText("Shape"), VoString("Saw"));
    EXPECT_EQ(generator.ValueAtPhase(0), 1);
}

TEST_F(SignalGeneratorEditor, EditsACustomShape) {
    generator.envelopeDepth = 1;
    generator.Rebuild();
    const VoEnvelopeData initial = generator.envelope;
    // Clicks the edit button and runs the actions while the envelope window is open. The last
    // action must close the window with Enter or Escape.
    const auto edit = [&](std::vector<std::function<void()>> actions) {
        const DesktopActions input(desktop, std::move(actions));
        const VoControl& button = *editor.Find("edit");
        user.Click(button.GetPositionInWindow() + VoPoint{5, 5});
    };
    // Inserts a point above the curve, with a double click in the middle of the window.
    const auto draw = [&] {
        const VoRect area = desktop.GetWindowRect(*desktop.GetVisibleWindows().back());
        desktop.MoveMouse({(area.left + area.right) / 2, area.top + area.GetHeight() / 3});
        for (const int count : {1, 2}) {
            desktop.PressButton(VoClick::kLeft, count);
            desktop.ReleaseButton(VoClick::kLeft);
        }
    };
    std::size_t pointCountWhileOpen = 0;
    edit({draw, [&] { pointCountWhileOpen = generator.envelope.points.size(); },
          [&] { desktop.PressKey(kVoKeyEscape); }});
    EXPECT_EQ(pointCountWhileOpen, initial.points.size() + 1) << "the new point must be applied at once";
    EXPECT_EQ(generator.envelope, initial);
    EXPECT_EQ(generator.ValueAtPhase(0.5), 0) << "the waveform must be rebuilt";
    // Drawing sends two events and restoring sends the third. Accepting with Enter below adds only
    // the two for drawing, which makes 5.
    EXPECT_EQ(changes, 3) << "restoring the old shape must send a change event";

    edit({draw, [&] { user.Press(kVoKeyEnter); }});
    EXPECT_EQ(generator.envelope.points.size(), initial.points.size() + 1);
    EXPECT_NE(generator.ValueAtPhase(0.5), 0);
    EXPECT_EQ(changes, 5);

    // Stands for settings that a host loads while the window is open. The changed point makes this
    // envelope differ from the one that Escape would otherwise restore.
    VoSignalGenerator loaded;
    loaded.envelope.points[1].y = 0.5;
    edit({draw, [&] { generator = loaded; }, [&] { desktop.PressKey(kVoKeyEscape); }});
    EXPECT_EQ(generator.envelope, loaded.envelope) << "canceling must not discard what the host has loaded";
}
