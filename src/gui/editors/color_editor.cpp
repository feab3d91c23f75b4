/*
 * Edits a color with a color field, sliders for seven components, a hexadecimal text, presets and
 * the clipboard. Changes from these sources end in `StoreAndShowColor`, which writes the color to
 * `color_` and brings the sliders and the text in line with it. `GetColor` reads the slider values
 * back, while the field supplies hue, saturation and value and so has to be updated first.
 * `SetColor` sends no notification; the handlers of user input do this themselves.
 */
#include "gui/editors/color_editor.h"

#include "graphics/blend_mode.h"
#include "graphics/color_text.h"
#include "gui/controls/static_text.h"
#include "gui/layout/grid.h"
#include "gui/layout/stack.h"

namespace {

class ColorPresets final : public VoPresetManager {
public:
    // Runs in the initializer list of `VoColorEditor`, before the sliders exist, so the editor's
    // color must not be read here.
    explicit ColorPresets(VoColorEditor& editor) : VoPresetManager(editor, "vocolor"), editor_(editor) {}

protected:
    void SavePreset(VoXMLItem& preset) const override {
        // `GetColor` below reads the same attribute. Saved states of the editor use "color"
        // instead, so the two are not interchangeable.
        preset.SetAttribute("value", VoColorToHexText(editor_.GetColor()));
    }
    void ApplyPreset(const VoXMLItem& preset) override { editor_.SetColor(GetColor(preset)); }
    std::shared_ptr<const VoBitmap> CreatePreview(const VoXMLItem& preset,
                                                  const VoControl& window) const override {
        auto preview = std::make_shared<VoBitmap>(window.ScaleWidth(48), window.ScaleHeight(24), true);
        preview->Fill(GetColor(preset));
        return preview;
    }

private:
    static VoColor GetColor(const VoXMLItem& preset) {
        return VoColorFromHexText(preset.GetAttribute("value"));
    }

    VoColorEditor& editor_;
};

} // namespace

VoColorEditor::VoColorEditor(VoControl* parent, const VoString& name, const VoValueSource<VoColor>& color)
    : VoPanel(parent, name), color_(color),
      clipboardManager_(*this,
                        {"vocolor",
                         {VoTranslate("Color"), {"vocolor"}},
                         VoTranslate("Load color"),
                         VoTranslate("Save color")},
                        [this](const VoXMLItem& state) { LoadColor(state); }),
      presets_(std::make_unique<ColorPresets>(*this)), field_(Add<VoColorEditorField>("field")) {
    // The "color" attribute is enough to rebuild the slider positions. `LoadState` checks this
    // option too.
    GetOptions().savesChildStates = false;
    clipboardManager_.CreateButtons(true, false);
    // Pasting a color or applying a preset calls `SetColor`, which is silent. Forwarding the
    // events of both managers tells listeners about these changes.
    VoForwardNotification(clipboardManager_.GetChangeEvent(), GetChangeEvent());
    presets_->CreatePresetButton(*this);
    VoForwardNotification(presets_->GetChangeEvent(), GetChangeEvent());

    AddLayout<VoLayoutSide>(VoSide::kLeft).Place(field_);
    field_.GetChangeEvent().Connect(*this, [this] {
        // The alpha value comes from its slider, so that picking a color in the field keeps the
        // transparency.
        StoreAndShowColor(field_.GetColor().WithAlpha(GetComponent(kAlpha)));
        NotifyChange();
    });

    VoLayout& grid = AddLayout<VoLayoutGrid>(2);
    // The order must match `Component`, because the index is cast to it, and also the array in
    // `StoreAndShowColor`.
    static constexpr const char* kNames[] = {"Red", "Green", "Blue", "Alpha", "Hue", "Saturation", "Value"};
    for (int i = 0; i < kComponentCount; ++i) {
        const VoString componentName = VoString::FromLiteral(kNames[i]);
        const VoContentDataRef content({.text = componentName});
        // Red, green, blue and alpha get plain labels. The other three get check boxes that choose
        // the component shown in the strip of the field.
        if (i < kHue) {
            grid.Place(Add<VoStatic>(componentName + "label", content));
        } else {
            VoCheckBox& checkBox = Add<VoCheckBox>(componentName + "label", content);
            checkBox.GetLayoutHints().stretchFactor.x = 0;
            checkBox.GetChangeEvent().Connect(*this, [this] { UpdateStripComponent(); });
            stripCheckBoxGroup_.Add(checkBox);
            stripCheckBoxes_[i - kHue] = &checkBox;
            grid.Place(checkBox);
        }
        AddSlider(grid, static_cast<Component>(i), componentName);
    }
    stripCheckBoxGroup_.Select(*stripCheckBoxes_[0]);

    hexEdit_ = &Add<VoEdit>("hex");
    AddLabeledControl(VoString("Hex"), *hexEdit_);
    hexEdit_->GetEnterEvent().Connect(*this, [this] { ApplyTypedColor(); });
}

void VoColorEditor::AddSlider(VoLayout& grid, Component component, const VoString& name) {
    // The slider and `componentValues_` share this number, so `GetComponent` sees a movement at
    // once. Hue uses the range 0 to 255 like the others, not degrees, which lets the cast to 8
    // bits keep the value.
    auto value = std::make_shared<VoValueNumber<int>>(255, 0, 255);
    value->defaultValue = 128;
    VoTracker& slider = Add<VoTracker>(name, value);
    slider.SetMinimalClientSize({64, 0});
    slider.GetOptions().usesParentHelp = true;
    slider.GetChangeEvent().Connect(*this, [this, component] {
        // `SetColor(GetColor())` isn't a no-op: the moved slider has already changed its number,
        // and the call carries the new color to the field, to `color_` and to the text. Alpha
        // takes this path too.
        component < kHue ? SetColor(GetColor()) : OnHsvChanged();
        NotifyChange();
    });
    grid.Place(slider);
    componentValues_[component] = std::move(value);
    sliders_[component] = &slider;
}

// Color

std::uint8_t VoColorEditor::GetComponent(Component component) const {
    return static_cast<std::uint8_t>(componentValues_[component]->GetValue());
}

// Combines the slider values instead of reading `color_`. If other code writes to a bound
// variable, the change isn't noticed here until `BindColor` or `SetColor` is called.
VoColor VoColorEditor::GetColor() const {
    const VoGuiLock lock;
    VoColor color;
    color.red = GetComponent(kRed);
    color.green = GetComponent(kGreen);
    color.blue = GetComponent(kBlue);
    color.alpha = GetComponent(kAlpha);
    return color;
}

void VoColorEditor::SetColor(VoColor color) {
    const VoGuiLock lock;
    // The field comes first, because `StoreAndShowColor` takes hue, saturation and value from it.
    field_.SetColor(color);
    StoreAndShowColor(color);
}

void VoColorEditor::ApplyTypedColor() {
    VoString text = hexEdit_->GetText();
    text.Trim();
    if (text[0] == u'#')
        text.Remove(0, 1);
    int parsedLength = 0;
    // The number itself is ignored; the call just tells how many characters are hexadecimal
    // digits. Example: "12G4" stops after 2 of 4 characters and is rejected. "-1F" is a valid
    // number but not a color, hence the test for the minus sign.
    text.ToInteger64(16, &parsedLength);
    const bool isColor = parsedLength > 0 && parsedLength == text.GetLength() && text[0] != u'-';
    // For invalid input, setting the current color again replaces the typed text by the valid one,
    // and no change is reported.
    SetColor(isColor ? VoColorFromHexText(text) : GetColor());
    if (isColor)
        NotifyChange();
}

void VoColorEditor::BindColor(VoColor* variable) {
    const VoGuiLock lock;
    // The variable must live as long as it is bound, since color changes are written to it. Null
    // detaches the editor and keeps the last color in a source of its own. This reads the old
    // source, so a previously bound variable must still exist at this point.
    color_ = variable ? VoValueSource<VoColor>::FromVariable(*variable) : VoValueSource<VoColor>(*color_);
    SetColor(*color_);
}

/// Computes the color from the sliders for hue, saturation and value. These sliders keep their positions. If
/// they were set to the values of the new color, which are rounded, small movements would be lost.
void VoColorEditor::OnHsvChanged() {
    const VoGuiLock lock;
    // Going through RGB would lose information: with value 0 each hue gives black, and the hue
    // couldn't be recovered from it.
    field_.SetHsv({GetComponent(kHue), GetComponent(kSaturation), GetComponent(kValue)});
    StoreAndShowColor(field_.GetColor().WithAlpha(GetComponent(kAlpha)));
}

void VoColorEditor::StoreAndShowColor(VoColor color) {
    const VoGuiLock lock;
    *color_ = color;
    // Taken from the field and not computed from `color`, so that the sliders show the exact
    // values that `OnHsvChanged` has set.
    const VoHsv hsv = field_.GetHsv();
    const int components[] = {color.red, color.green,    color.blue, color.alpha,
                              hsv.hue,   hsv.saturation, hsv.value};
    for (std::size_t i = 0; i < kComponentCount; ++i) {
        // This changes the number behind the slider's back, so the slider has to be invalidated to
        // show it.
        componentValues_[i]->SetValue(components[i]);
        sliders_[i]->Invalidate();
    }
    hexEdit_->SetText(VoColorToHexText(color));
    Repaint();
}

void VoColorEditor::UpdateStripComponent() {
    const VoGuiLock lock;
    for (std::size_t i = 0; i < stripCheckBoxes_.size(); ++i)
        if (stripCheckBoxes_[i]->GetState() == VoCheckBoxState::kOn)
            field_.SetStripComponent(static_cast<VoColorEditorField::StripComponent>(i));
}

void VoColorEditor::PaintContent(VoDrawer& drawer) const {
    // Blending lets the background show through in proportion to the transparency of the color.
    drawer.FillRectangle(GetClientRect(), GetColor(), VoBlendMode::kAlphablend);
}

// XML descriptions and saved states

void VoColorEditor::LoadXmlAttributes(const VoXMLItem& element) {
    VoPanel::LoadXmlAttributes(element);
    LoadColor(element);
}

bool VoColorEditor::SaveState(VoXMLItem& state) const {
    // The result of the base class doesn't matter, because there is a color to save in any case.
    VoPanel::SaveState(state);
    state.SetAttribute("color", VoColorToHexText(GetColor()));
    return true;
}

void VoColorEditor::LoadColor(const VoXMLItem& state) {
    // Without the attribute the current color stays. XML descriptions, saved states and pasted
    // items share this rule.
    if (const VoString* text = state.FindAttribute("color"))
        SetColor(VoColorFromHexText(*text));
}

void VoColorEditor::LoadState(const VoXMLItem& state) {
    const VoGuiLock lock;
    VoPanel::LoadState(state);
    // As a window of its own, the editor restores the base state but keeps its color, since the
    // constructor turns `savesChildStates` off. Pasting isn't affected, because the clipboard
    // manager calls `LoadColor` directly.
    if (IsWindow() && !GetOptions().savesChildStates)
        return;
    LoadColor(state);
    UpdateStripComponent();
}
