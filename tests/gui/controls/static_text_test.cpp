#include "gui/controls/static_text.h"

#include "support/gui_test.h"

namespace {

class StaticText : public GuiTest {};

} // namespace

TEST_F(StaticText, WrappedTextGetsTheHeightThatItsWidthRequires) {
    // Each character is 8 pixels wide, each line is 12 pixels high.
    const auto window = MakeWindow("window", {100, 60});
    VoStaticMultiLine& text = window->Add<VoStaticMultiLine>("text", VoString("one two"), std::uint8_t{24});
    window->SetClientControl(&text);
    text.GetOptions().wrapsContent = true;
    window->Show();
    EXPECT_EQ(text.ComputePlasticSize(VoAxis::kHorizontal, 56), 12);
    EXPECT_EQ(text.ComputePlasticSize(VoAxis::kHorizontal, 55), 24);
    EXPECT_EQ(text.ComputePlasticSize(VoAxis::kVertical, 24), 24);
    EXPECT_EQ(text.ComputeMinimalSize(), (VoPoint{24, 12}));
}

TEST_F(StaticText, LabelsAreLeftOfTheirControlsAndHiddenWithThem) {
    const auto window = MakeWindow();
    VoContainer& container = window->Add<VoContainer>("container");
    window->SetClientControl(&container);
    const char* const names[] = {"a", "bb"};
    for (const char* name : names) {
        VoControl& control = container.Add<VoStatic>(VoString::FromLiteral(name),
                                                     VoContentDataRef({.text = VoString::FromLiteral(name)}));
        container.AddLabeledControl(VoContentDataRef({.text = "Long"}), control);
    }
    window->Show();
    VoControl& second = *container.Find("bb");
    VoControl& label = *container.Find("bbLabel");
    EXPECT_EQ(container.GetLayouts().size(), 1U);
    EXPECT_EQ(container.Find("aLabel")->GetRect(), (VoRect{0, 0, 31, 11}));
    EXPECT_EQ(label.GetRect(), (VoRect{0, 12, 31, 23}));
    EXPECT_EQ(second.GetRect(), (VoRect{32, 12, 47, 23}));
    second.SetVisible(false);
    EXPECT_FALSE(label.IsVisible());
}

TEST_F(StaticText, IsCreatedFromADescription) {
    const auto window = MakeWindow();
    window->LoadXmlAttributes(
        ParseDescription("<window><vertical><static id='a' text='Hello' icon='eye'/>"
                         "<multilinestatic id='b' text='one two'/></vertical></window>"));
    window->Show();
    EXPECT_EQ(window->Find("a")->GetDisplayText(), "Hello");
    EXPECT_EQ(window->Find("a")->GetSize(), (VoPoint{56, 16}));
    EXPECT_EQ(window->Find("b")->GetDisplayText(), "one two");
    window->GetOptions().isLink = true;
    EXPECT_EQ(window->Find("a")->GetCursor({5, 5}).standard, VoStdCursor::kLink)
        << "a static text uses the cursor of its parent";
}
