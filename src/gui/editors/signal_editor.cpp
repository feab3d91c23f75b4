#include "gui/editors/signal_editor.h"

#include "core/rounding.h"
#include "core/text/formatter.h"
#include "data/values/value_kinds.h"
#include "graphics/blend_mode.h"
#include "gui/controls/button.h"
#include "gui/controls/menu.h"
#include "gui/controls/static_text.h"
#include "gui/controls/tracker.h"
#include "gui/description/members.h"
#include "gui/editors/envelope_editor.h"
#include "gui/layout/grid.h"

namespace {

/// The place among the shapes.
class ShapeValue final : public VoValueStepDouble {
public:
    explicit ShapeValue(VoSignalGenerator& generator)
        : VoValueStepDouble(double{VoSignalShapes::kSine}, 0.0, VoSignalShapes::kCount - 1.0, 0.01, 0.1) {
        Bind(generator.position);
    }

protected:
    VoString Format(double value) const override { return VoSignalShapePositionText(value); }
};

/// Its share in the wave.
class DepthValue final : public VoValuePercents {
public:
    explicit DepthValue(VoSignalGenerator& generator) { Bind(generator.envelopeDepth); }
};

} // namespace

VoSignalGeneratorEditor::VoSignalGeneratorEditor(VoControl* parent, const VoString& name,
                                                 VoSignalGenerator* generator)
    : VoPanel(parent, name), own_(generator ? nullptr : std::make_unique<VoSignalGenerator>()),
      generator_(generator ? *generator : *own_) {
    SetControlType(VoControlType::kControl);
    Options().isPassive = false;
    Options().isLink = true;
    for (const VoClick click : {VoClick::kLeft, VoClick::kRight})
        GetClickEvent(click).Connect(*this, [this] { ShowShapeMenu(); });

    auto& layout = AddLayout<VoLayoutGrid>(3);
    const auto addTracker = [&](const char* label, const char* trackerName, std::shared_ptr<VoValue> value) {
        auto& tracker = Add<VoTracker>(VoString::FromLiteral(trackerName), std::move(value));
        tracker.GetChangeEvent().Connect(*this, [this] { UpdateWave(); });
        AddLabeledControl(VoTranslate(VoString::FromLiteral(label)), tracker);
        return &tracker;
    };
    shape_ = addTracker("Main shape", "Shape", std::make_shared<ShapeValue>(generator_));
    shape_->SetTextEntry(false);
    shape_->Hints().span.x = 2;
    layout.NextCell();
    depth_ = addTracker("Custom shape", "EnvelopeDepth", std::make_shared<DepthValue>(generator_));
    auto& edit = Add<VoButton>("edit", VoTranslate("Edit"));
    edit.Hints().ratio.x = 0;
    edit.GetClickEvent().Connect(*this, [this] { EditShape(); });
    layout.Place(edit);
    ApplyStyleSize();
}

void VoSignalGeneratorEditor::UpdateWave() {
    generator_.Rebuild();
    Invalidate();
    NotifyChange();
}

void VoSignalGeneratorEditor::Invalidate() {
    shape_->Invalidate();
    depth_->Invalidate();
    Repaint();
}

void VoSignalGeneratorEditor::ShowShapeMenu() {
    const VoLink<VoSignalGeneratorEditor> self(this);
    VoMenu menu(this);
    menu.SetColumnCount(2);
    for (int i = 0; i < VoSignalShapes::kCount; ++i)
        menu.AddItem(VoGetName(VoSignalShapes::GetNames(), i), i);
    menu.SetSelected(VoRound<int>(generator_.position), VoNotify::kNo);
    menu.ShowModal(this);
    if (!self || menu.GetChosenCommand() < 0)
        return;
    generator_.position = menu.GetChosenCommand();
    UpdateWave();
}

void VoSignalGeneratorEditor::EditShape() {
    const VoLink<VoSignalGeneratorEditor> self(this);
    VoEnvelopeData former = generator_.envelope, drawn = former;
    VoEnvelopeEditor window("signalenvelopeeditor", VoTranslate("Edit signal shape"), drawn);
    const auto takeOver = [&] {
        // The host may have loaded another one since.
        if (generator_.envelope != drawn)
            former = generator_.envelope;
        generator_.envelope = drawn = window.GetData();
        UpdateWave();
    };
    window.GetChangeEvent().Connect(*this, takeOver);
    const int answer = window.ShowModal(this);
    if (!self)
        return;
    if (answer == static_cast<int>(VoModalValue::kOk)) {
        if (window.GetData() != drawn)
            takeOver();
    } else if (generator_.envelope == drawn && drawn != former) {
        generator_.envelope = former;
        UpdateWave();
    }
}

VoString VoSignalGeneratorEditor::GetShownText() const {
    return VoSignalShapePositionText(generator_.position);
}

VoPoint VoSignalGeneratorEditor::ComputeMinimalSize() {
    return {1, ScaleHeight(92)};
}

void VoSignalGeneratorEditor::PaintContent(VoDrawer& drawer) const {
    constexpr int kSpace = 4;
    const VoRect& whole = GetControlRect();
    const VoRect inner = {whole.left + 1 + kSpace, whole.top + 1 + kSpace, whole.right - 1 - kSpace,
                          whole.bottom - 1 - kSpace};
    const int middle = (inner.top + inner.bottom) / 2;
    const VoColor color = drawer.GetStyleValue(VoStdColor::kShape);
    drawer.MoveTo({inner.left, middle});
    drawer.LineTo({inner.right, middle}, color.Faded(80), VoBlendMode::kAlphablend);

    const int width = inner.right - inner.left + 1, height = (inner.bottom - inner.top + 1) / 2;
    if (width <= 0 || height <= 0)
        return;
    const auto getRow = [&](int column) {
        const double value = generator_.ValueAtPhase(static_cast<double>(column) / width);
        return inner.bottom - height * (1 + value);
    };
    drawer.MoveToPrecise({static_cast<double>(inner.left), getRow(0)});
    for (int column = 0; column < width; ++column) {
        const int x = inner.left + column;
        const double row = getRow(column);
        const int pixel = VoRound<int>(row);
        drawer.FillRectangle({x, std::min(middle, pixel), x, std::max(middle, pixel)}, color.Faded(100),
                             VoBlendMode::kAlphablend);
        drawer.LineToPrecise({static_cast<double>(x), row}, color.Faded(200), VoBlendMode::kAlphablend);
    }
}

void VoSignalGeneratorEditor::GetHelpText(VoXMLItem& hint) const {
    VoPanel::GetHelpText(hint);
    VoFillHint(hint,
               "Signal-generator is an incredible way to select a custom shape. It has several predefined "
               "signal shapes you can select directly by clicking on it and selecting requested shape in "
               "menu displayed afterwards. Moreover you can use tracker on the top of the control to select "
               "a combination of adjacent signals what provides you inexhaustible number of resulting "
               "shapes.",
               {});
}

void VoSignalGeneratorEditor::LoadXmlAttributes(const VoXMLItem& element) {
    VoPanel::LoadXmlAttributes(element);
    const VoString* const name = element.FindAttribute("type");
    if (!name)
        return;
    const std::optional<int> shape = VoFindName(VoSignalShapes::GetNames(), *name);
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
    generator_.Load(value ? *value : VoXMLItem("value"));
    Invalidate();
}
