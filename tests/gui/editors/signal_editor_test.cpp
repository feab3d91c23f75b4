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
        desktop.Settle();
    }
    VoString GetText(const VoString& tracker) { return editor.Find(tracker)->GetShownText(); }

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
    shape.SetNormalizedValue(2.3 / 15);
    desktop.Settle();
    EXPECT_EQ(GetText("Shape"), VoString("70% Sine power 8, 30% Sine power 4"));
    EXPECT_NEAR(generator.wave.fraction, 0.3, 1e-9) << "the wave has followed";
    EXPECT_EQ(changes, 1);
    dynamic_cast<VoTracker&>(*editor.Find("EnvelopeDepth")).SetNormalizedValue(1);
    desktop.Settle();
    EXPECT_EQ(generator.ValueAtPhase(0.125), 0.5) << "the drawn one rises in a straight line";
    EXPECT_EQ(changes, 2);
}

TEST_F(SignalGeneratorEditor, OffersShapesInAMenu) {
    for (const VoClick button : {VoClick::kLeft, VoClick::kRight}) {
        generator.position = 2;
        const DesktopActions actions(desktop, {[&] {
                                         desktop.PressKey(kVoKeyEnd);
                                         desktop.PressKey(kVoKeyEnter);
                                     }});
        hands.Click({200, 150}, 0, button);
        EXPECT_EQ(generator.position, 15);
        EXPECT_EQ(GetText("Shape"), VoString("Mess"));
    }
    EXPECT_EQ(changes, 2);
    const DesktopActions actions(desktop, {[&] { desktop.PressKey(kVoKeyEscape); }});
    hands.Click({200, 150});
    EXPECT_EQ(generator.position, 15);
    EXPECT_EQ(changes, 2) << "nothing was chosen";
}

TEST_F(SignalGeneratorEditor, ReadsDescriptionsAndKeepsState) {
    VoSignalGeneratorEditor own(nullptr);
    own.LoadXmlAttributes(Described("<signalgeneratoreditor type='saw'/>"));
    EXPECT_EQ(own.Find("Shape")->GetShownText(), VoString("Saw"));
    EXPECT_EQ(own.GetGenerator().ValueAtPhase(0), 1) << "its wave, too";
    ExpectError([&] { own.LoadXmlAttributes(Described("<signalgeneratoreditor type='Square'/>")); },
                "Invalid VoSignalShapes identifier to parse (Square).");
    VoXMLItem state("state");
    own.SaveState(state);
    editor.LoadState(state);
    EXPECT_EQ(GetText("Shape"), VoString("Saw"));
    EXPECT_EQ(generator.ValueAtPhase(0), 1);
}

TEST_F(SignalGeneratorEditor, LetsAShapeBeDrawn) {
    generator.envelopeDepth = 1;
    generator.Rebuild();
    const VoEnvelopeData initial = generator.envelope;
    const auto edit = [&](std::vector<std::function<void()>> actions) {
        const DesktopActions input(desktop, std::move(actions));
        const VoControl& button = *editor.Find("edit");
        hands.Click(button.GetPositionInWindow() + VoPoint{5, 5});
    };
    // A double click makes a point in the middle of the window, above the line.
    const auto draw = [&] {
        const VoRect area = desktop.GetWindowRect(*desktop.GetShownWindows().back());
        desktop.MoveMouse({(area.left + area.right) / 2, area.top + area.GetHeight() / 3});
        for (const int count : {1, 2}) {
            desktop.PressButton(VoClick::kLeft, count);
            desktop.ReleaseButton(VoClick::kLeft);
        }
    };
    std::size_t pointsMeanwhile = 0;
    edit({draw, [&] { pointsMeanwhile = generator.envelope.points.size(); },
          [&] { desktop.PressKey(kVoKeyEscape); }});
    EXPECT_EQ(pointsMeanwhile, initial.points.size() + 1) << "heard at once";
    EXPECT_EQ(generator.envelope, initial);
    EXPECT_EQ(generator.ValueAtPhase(0.5), 0) << "the wave has followed";
    EXPECT_EQ(changes, 3) << "and who listens knows it";

    edit({draw, [&] { hands.Press(kVoKeyEnter); }});
    EXPECT_EQ(generator.envelope.points.size(), initial.points.size() + 1);
    EXPECT_NE(generator.ValueAtPhase(0.5), 0);
    EXPECT_EQ(changes, 5);

    VoSignalGenerator loaded;
    loaded.envelope.points[1].y = 0.5;
    edit({draw, [&] { generator = loaded; }, [&] { desktop.PressKey(kVoKeyEscape); }});
    EXPECT_EQ(generator.envelope, loaded.envelope) << "what the host loads meanwhile stays";
}
