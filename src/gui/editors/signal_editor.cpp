/*
 * Displays the curve of a signal generator with two sliders, a shape menu and a button that opens
 * an envelope editor. The sliders, the menu and the envelope window all write into the generator
 * first and then call OnValueChanged, which rebuilds it, repaints and notifies listeners. Loading
 * a state or XML attributes refreshes the display without that notification. The menu and the
 * envelope window are modal, so the editor may be destroyed while they are open, and their code
 * checks a link to itself before it goes on.
 */
#include "gui/editors/signal_editor.h"

#include "core/rounding.h"
#include "core/text/formatter.h"
#include "data/values/value_kinds.h"
#include "graphics/blend_mode.h"
#include "gui/controls/button.h"
#include "gui/controls/menu.h"
#include "gui/controls/static_text.h"
#include "gui/controls/tracker.h"
#include "gui/description/attribute_bindings.h"
#include "gui/editors/envelope_editor.h"
#include "gui/layout/grid.h"

namespace {

/// The index of a predefined shape. A fractional index mixes two neighboring shapes.
class ShapeValue final : public VoValueStepDouble {
public:
    // The highest position is the index of the last shape, one less than the number of shapes. The
    // value is bound to the generator, so moving the slider changes the position directly.
    explicit ShapeValue(VoSignalGenerator& generator)
        : VoValueStepDouble(double{VoSignalShapes::kSine}, 0.0, VoSignalShapes::kCount - 1.0, 0.01, 0.1) {
        BindTo(generator.position);
    }

protected:
    VoString Format(double value) const override { return VoSignalShapePositionText(value); }
};

/// The mix ratio of the custom shape that the user has drawn.
class DepthValue final : public VoValuePercents {
public:
    explicit DepthValue(VoSignalGenerator& generator) { BindTo(generator.envelopeDepth); }
};

} // namespace

// Without a generator, the editor creates and owns one. A given generator remains the property of
// the caller and must outlive the editor. ownGenerator_ has to be declared before generator_,
// because members are initialized in the order of declaration and the second one uses the first.
VoSignalGeneratorEditor::VoSignalGeneratorEditor(VoControl* parent, const VoString& name,
                                                 VoSignalGenerator* generator)
    : VoPanel(parent, name), ownGenerator_(generator ? nullptr : std::make_unique<VoSignalGenerator>()),
      generator_(generator ? *generator : *ownGenerator_) {
    SetControlType(VoControlType::kControl);
    GetOptions().isPassive = false;
    GetOptions().isLink = true;
    for (const VoClick click : {VoClick::kLeft, VoClick::kRight})
        GetClickEvent(click).Connect(*this, [this] { ShowShapeMenu(); });

    auto& layout = AddLayout<VoLayoutGrid>(3);
    // The value objects write into the generator themselves, so the handler has nothing to copy
    // and only reports the change.
    const auto addSlider = [&](const char* label, const char* sliderName, std::shared_ptr<VoValue> value) {
        auto& slider = Add<VoTracker>(VoString::FromLiteral(sliderName), std::move(value));
        slider.GetChangeEvent().Connect(*this, [this] { OnValueChanged(); });
        AddLabeledControl(VoTranslate(VoString::FromLiteral(label)), slider);
        return &slider;
    };
    shapeSlider_ = addSlider("Main shape", "Shape", std::make_shared<ShapeValue>(generator_));
    shapeSlider_->SetTextEntryAllowed(false);
    // The second slider shares its row with the "Edit" button, so the first one spans two columns.
    shapeSlider_->GetLayoutHints().span.x = 2;
    layout.NextCell();
    depthSlider_ = addSlider("Custom shape", "EnvelopeDepth", std::make_shared<DepthValue>(generator_));
    auto& editButton = Add<VoButton>("edit", VoTranslate("Edit"));
    editButton.GetLayoutHints().stretchFactor.x = 0;
    editButton.GetClickEvent().Connect(*this, [this] { EditShape(); });
    layout.Place(editButton);
    ApplyStyleSize();
}

void VoSignalGeneratorEditor::OnValueChanged() {
    // The generator has to be rebuilt first, because both the repainting and the listeners use the
    // new shape.
    generator_.Rebuild();
    Invalidate();
    NotifyChange();
}

// The sliders are included because their values can also change from outside, through the menu or
// a loaded state.
void VoSignalGeneratorEditor::Invalidate() {
    shapeSlider_->Invalidate();
    depthSlider_->Invalidate();
    Repaint();
}

void VoSignalGeneratorEditor::ShowShapeMenu() {
    // Detects whether the editor was destroyed while the menu was open. After that, no member may
    // be used.
    const VoLink<VoSignalGeneratorEditor> self(this);
    VoMenu menu(this);
    menu.SetColumnCount(2);
    for (int i = 0; i < VoSignalShapes::kCount; ++i)
        menu.AddItem(VoGetNameAt(VoSignalShapes::GetShapeNames(), i), i);
    // A mixed position selects the nearest shape: 1.3 selects item 1, and 2.6 selects item 3.
    menu.SetSelected(VoRound<int>(generator_.position), VoNotify::kNo);
    menu.ShowModal(this);
    // A negative command means that the user closed the menu without a choice.
    if (!self || menu.GetChosenCommand() < 0)
        return;
    // The index is a whole number, so the choice ends any mix of two shapes.
    generator_.position = menu.GetChosenCommand();
    OnValueChanged();
}

void VoSignalGeneratorEditor::EditShape() {
    const VoLink<VoSignalGeneratorEditor> self(this);
    // `applied` is the envelope this method last wrote, and `original` is the one that "Cancel"
    // restores. Suppose the generator starts with A, the user draws B, the host loads C, and the
    // user draws D. At D, the generator holds C instead of B, so C becomes the original, and
    // "Cancel" goes back to C. Both variables are captured by reference, which works because the
    // window is destroyed before them.
    VoEnvelopeData original = generator_.envelope, applied = original;
    VoEnvelopeEditor window("signalenvelopeeditor", VoTranslate("Edit signal shape"), applied);
    const auto applyEnvelope = [&] {
        // If the host loads another envelope while the window is open, "Cancel" must restore the envelope of
        // the host.
        if (generator_.envelope != applied)
            original = generator_.envelope;
        generator_.envelope = applied = window.GetData();
        OnValueChanged();
    };
    window.GetChangeEvent().Connect(*this, applyEnvelope);
    const int result = window.ShowModal(this);
    if (!self)
        return;
    if (result == static_cast<int>(VoModalValue::kOk)) {
        // Picks up a last edit that hasn't been applied by a change event. If there is none,
        // listeners aren't notified again.
        if (window.GetData() != applied)
            applyEnvelope();
    } else if (generator_.envelope == applied && applied != original) {
        generator_.envelope = original;
        OnValueChanged();
    }
}

VoString VoSignalGeneratorEditor::GetDisplayText() const {
    return VoSignalShapePositionText(generator_.position);
}

VoPoint VoSignalGeneratorEditor::ComputeMinimalSize() {
    return {1, ScaleHeight(92)};
}

void VoSignalGeneratorEditor::PaintContent(VoDrawer& drawer) const {
    constexpr int kMargin = 4;
    const VoRect& controlRect = GetControlRect();
    // Leaves one pixel for the border and kMargin pixels of space on each side.
    const VoRect inner = {controlRect.left + 1 + kMargin, controlRect.top + 1 + kMargin,
                          controlRect.right - 1 - kMargin, controlRect.bottom - 1 - kMargin};
    const int middle = (inner.top + inner.bottom) / 2;
    const VoColor color = drawer.GetStyleValue(VoStdColor::kShape);
    drawer.MoveTo({inner.left, middle});
    drawer.LineTo({inner.right, middle}, color.WithScaledAlpha(80), VoBlendMode::kAlphablend);

    const int width = inner.right - inner.left + 1, halfHeight = (inner.bottom - inner.top + 1) / 2;
    // A control this small has no room for a curve, and a width of 0 would be a divisor below.
    if (width <= 0 || halfHeight <= 0)
        return;
    // Converts a column to the vertical position of the curve. The phase starts at 0 and stays
    // below 1: with a width of 200, column 50 has the phase 0.25. Values from -1 to 1 run from the
    // bottom to the top. With the bottom at 105 and a half height of 50, the value 0 lies at 55
    // and 0.5 at 30.
    const auto getRow = [&](int column) {
        const double value = generator_.ValueAtPhase(static_cast<double>(column) / width);
        return inner.bottom - halfHeight * (1 + value);
    };
    // Sets the start of the curve, so that the first line doesn't begin at the end of the middle
    // line.
    drawer.MoveToPrecise({static_cast<double>(inner.left), getRow(0)});
    for (int column = 0; column < width; ++column) {
        const int x = inner.left + column;
        const double row = getRow(column);
        const int pixel = VoRound<int>(row);
        // Fills the column between the middle line and the curve. The curve can be on either side,
        // so the two ends are sorted. The bar uses the rounded row, while the line over it keeps
        // the fraction and looks smooth.
        drawer.FillRectangle({x, std::min(middle, pixel), x, std::max(middle, pixel)},
                             color.WithScaledAlpha(100), VoBlendMode::kAlphablend);
        drawer.LineToPrecise({static_cast<double>(x), row}, color.WithScaledAlpha(200),
                             VoBlendMode::kAlphablend);
    }
}

void VoSignalGeneratorEditor::GetHelpText(VoXMLItem& hint) const {
    VoPanel::GetHelpText(hint);
    VoFillHelpText(
        hint,
        "Signal-generator is an incredible way to select a custom shape. It has several predefined signal "
        "shapes. Click on the graph to select one of them in a menu, or use tracker on the top of the "
        "control to mix two adjacent shapes, which provides an inexhaustible number of resulting shapes. "
        "You can also draw your own shape using the Edit button. The tracker next to this button defines how "
        "much of your shape is mixed in, so it has no effect at 0%.",
        {});
}

void VoSignalGeneratorEditor::LoadXmlAttributes(const VoXMLItem& element) {
    VoPanel::LoadXmlAttributes(element);
    const VoString* const name = element.FindAttribute("type");
    // Without the attribute, the generator keeps its current shape.
    if (!name)
        return;
    const std::optional<int> shape = VoFindNameIndex(VoSignalShapes::GetShapeNames(), *name);
    // An unknown name throws before anything is changed.
    if (!shape)
        VoThrow(VoFormat(VoTranslate("Invalid VoSignalShapes identifier to parse ({0})."), *name));
    generator_.position = *shape;
    generator_.Rebuild();
    Invalidate();
}

bool VoSignalGeneratorEditor::SaveState(VoXMLItem& state) const {
    VoPanel::SaveState(state);
    generator_.Save(state.GetOrCreateSubItem("value"));
    return true;
}

void VoSignalGeneratorEditor::LoadState(const VoXMLItem& state) {
    VoPanel::LoadState(state);
    const VoXMLItem* const value = state.FindSubItem("value");
    // If the state has no value, the generator loads an empty element instead of skipping the
    // call.
    generator_.Load(value ? *value : VoXMLItem("value"));
    Invalidate();
}
