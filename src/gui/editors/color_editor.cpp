#include "gui/editors/color_editor.h"

#include "graphics/blend_mode.h"
#include "graphics/color_text.h"
#include "gui/controls/static_text.h"
#include "gui/layout/grid.h"
#include "gui/layout/stack.h"

namespace {

class ColorPresets final : public VoPresetManager {
public:
    explicit ColorPresets(VoColorEditor& editor) : VoPresetManager(editor, "vocolor"), editor_(editor) {}

protected:
    void SavePreset(VoXMLItem& preset) const override {
        preset.SetAttribute("value", VoColorToHexText(editor_.GetColor()));
    }
    void ApplyPreset(const VoXMLItem& preset) override { editor_.SetColor(GetColor(preset)); }
    std::shared_ptr<const VoBitmap> DrawPreview(const VoXMLItem& preset,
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
    : VoPanel(parent, name), color_(color), clipboard_(*this,
                                                       {"vocolor",
                                                        {VoTranslate("Color"), {"vocolor"}},
                                                        VoTranslate("Load color"),
                                                        VoTranslate("Save color")},
                                                       [this](const VoXMLItem& state) { LoadColor(state); }),
      presets_(std::make_unique<ColorPresets>(*this)), field_(Add<VoColorEditorField>("field")) {
    Options().saveSubControlState = false;
    clipboard_.CreateButtons(true, false);
    VoForwardNotification(clipboard_.GetChangeEvent(), GetChangeEvent());
    presets_->CreatePresetButton(*this);
    VoForwardNotification(presets_->GetChangeEvent(), GetChangeEvent());

    AddLayout<VoLayoutSide>(VoSide::kLeft).Place(field_);
    field_.GetChangeEvent().Connect(*this, [this] {
        TakeColor(field_.GetColor().WithAlpha(GetComponent(kAlpha)));
        NotifyChange();
    });

    VoLayout& grid = AddLayout<VoLayoutGrid>(2);
    static constexpr const char* kNames[] = {"Red", "Green", "Blue", "Alpha", "Hue", "Saturation", "Value"};
    for (int i = 0; i < kComponentCount; ++i) {
        const VoString text = VoString::FromLiteral(kNames[i]);
        const VoContentDataRef content({.text = text});
        if (i < kHue) {
            grid.Place(Add<VoStatic>(text + "label", content));
        } else {
            VoCheckBox& mode = Add<VoCheckBox>(text + "label", content);
            mode.Hints().ratio.x = 0;
            mode.GetChangeEvent().Connect(*this, [this] { UpdateMode(); });
            modeGroup_.Add(mode);
            modes_[i - kHue] = &mode;
            grid.Place(mode);
        }
        AddTracker(grid, static_cast<Component>(i), text);
    }
    modeGroup_.Select(*modes_[0]);

    hex_ = &Add<VoEdit>("hex");
    AddLabeledControl(VoString("Hex"), *hex_);
    hex_->GetEnterEvent().Connect(*this, [this] { TakeTypedColor(); });
}

void VoColorEditor::AddTracker(VoLayout& grid, Component component, const VoString& name) {
    auto value = std::make_shared<VoValueNumber<int>>(255, 0, 255);
    value->defaultValue = 128;
    VoTracker& tracker = Add<VoTracker>(name, value);
    tracker.SetMinimalClientSize({64, 0});
    tracker.Options().useParentHelp = true;
    tracker.GetChangeEvent().Connect(*this, [this, component] {
        component < kHue ? SetColor(GetColor()) : TakeHsv();
        NotifyChange();
    });
    grid.Place(tracker);
    values_[component] = std::move(value);
    trackers_[component] = &tracker;
}

// The colour

std::uint8_t VoColorEditor::GetComponent(Component component) const {
    return static_cast<std::uint8_t>(values_[component]->GetValue());
}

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
    field_.SetColor(color);
    TakeColor(color);
}

void VoColorEditor::TakeTypedColor() {
    VoString text = hex_->GetText();
    text.Trim();
    if (text[0] == u'#')
        text.Remove(0, 1);
    int used = 0;
    text.ToInteger64(16, &used);
    const bool isColor = used > 0 && used == text.GetLength() && text[0] != u'-';
    SetColor(isColor ? VoColorFromHexText(text) : GetColor());
    if (isColor)
        NotifyChange();
}

void VoColorEditor::BindColor(VoColor* variable) {
    const VoGuiLock lock;
    color_ = variable ? VoValueSource<VoColor>::To(*variable) : VoValueSource<VoColor>(*color_);
    SetColor(*color_);
}

/// The colour comes from hue, saturation and value, never the other way round: each step would be lost in the
/// rounding.
void VoColorEditor::TakeHsv() {
    const VoGuiLock lock;
    field_.SetHsv({GetComponent(kHue), GetComponent(kSaturation), GetComponent(kValue)});
    TakeColor(field_.GetColor().WithAlpha(GetComponent(kAlpha)));
}

void VoColorEditor::TakeColor(VoColor color) {
    const VoGuiLock lock;
    *color_ = color;
    const VoHsv hsv = field_.GetHsv();
    const int components[] = {color.red, color.green,    color.blue, color.alpha,
                              hsv.hue,   hsv.saturation, hsv.value};
    for (std::size_t i = 0; i < kComponentCount; ++i) {
        values_[i]->SetValue(components[i]);
        trackers_[i]->Invalidate();
    }
    hex_->SetText(VoColorToHexText(color));
    Repaint();
}

void VoColorEditor::UpdateMode() {
    const VoGuiLock lock;
    for (std::size_t i = 0; i < modes_.size(); ++i)
        if (modes_[i]->GetState() == VoCheckBoxState::kOn)
            field_.SetMode(static_cast<VoColorEditorField::Mode>(i));
}

void VoColorEditor::PaintContent(VoDrawer& drawer) const {
    drawer.FillRectangle(GetClientRect(), GetColor(), VoBlendMode::kAlphablend);
}

// Descriptions and saved states

void VoColorEditor::LoadXmlAttributes(const VoXMLItem& element) {
    VoPanel::LoadXmlAttributes(element);
    LoadColor(element);
}

bool VoColorEditor::SaveState(VoXMLItem& state) const {
    VoPanel::SaveState(state);
    state.SetAttribute("color", VoColorToHexText(GetColor()));
    return true;
}

void VoColorEditor::LoadColor(const VoXMLItem& state) {
    if (const VoString* text = state.FindAttribute("color"))
        SetColor(VoColorFromHexText(*text));
}

void VoColorEditor::LoadState(const VoXMLItem& state) {
    const VoGuiLock lock;
    VoPanel::LoadState(state);
    if (IsWindow() && !Options().saveSubControlState)
        return;
    LoadColor(state);
    UpdateMode();
}
