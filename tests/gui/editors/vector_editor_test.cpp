/*
 * Drags in a VoVector2DEditor and checks the variable that it edits. Values from the mouse and
 * from XML are reduced to length 1, so only their direction counts, and y grows downward. Dragging
 * sends change events, but loading doesn't.
 */
#include "gui/editors/vector_editor.h"

#include "support/gui_test.h"

class Vector2DEditor : public GuiTest {};

TEST_F(Vector2DEditor, PointsFromItsCenterToTheMouse) {
    const auto window = MakeWindow();
    VoPointPrecise vector{3, 4};
    auto& editor =
        window->Add<VoVector2DEditor>("editor", VoValueSource<VoPointPrecise>::FromVariable(vector));
    window->SetSize({200, 200});
    window->Show();
    int changes = 0;
    VoEventTarget listener;
    editor.GetChangeEvent().Connect(listener, [&] { ++changes; });
    desktop.ProcessEvents();
    const auto expect = [&](double x, double y) {
        desktop.ProcessEvents();
        EXPECT_NEAR(vector.x, x, 1e-9);
        EXPECT_NEAR(vector.y, y, 1e-9);
    };
    const VoRect& area = editor.GetControlRect();
    // The division has to round as in the editor: 20 pixels from the center, an error of one pixel
    // would already change the result by about 0.05.
    const VoPoint center = editor.GetPositionInWindow() + VoPoint{area.right / 2, area.bottom / 2};
    desktop.MoveMouse(center + VoPoint{20, 0});
    // Moving without a button leaves even the length of 5 as it is.
    expect(3, 4);
    desktop.PressButton(VoClick::kLeft);
    expect(1, 0);
    desktop.MoveMouse(center + VoPoint{0, 20});
    expect(0, 1);                                   // the vector points down
    desktop.MoveMouse(center + VoPoint{400, -400}); // outside of the control, with the button held
    expect(0.7071067811865475, -0.7071067811865475);
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.MoveMouse(center + VoPoint{0, 20});
    EXPECT_EQ(changes, 3);

    VoXMLItem state("state");
    editor.SaveState(state);
    editor.LoadXmlAttributes(ParseDescription("<vector2deditor value='3;4'/>"));
    expect(0.6, 0.8);
    editor.LoadXmlAttributes(ParseDescription("<vector2deditor value='-4,3'/>"));
    expect(-0.8, 0.6);
    // A state without a saved value changes nothing.
    editor.LoadState(VoXMLItem("state"));
    expect(-0.8, 0.6);
    editor.LoadState(state);
    expect(0.7071067811865475, -0.7071067811865475);
    EXPECT_EQ(changes, 3) << "only changes by the user send events";
}
