#pragma once

#include "data/values/value_number.h"
#include "gui/control/panel.h"
#include "gui/controls/check_box.h"
#include "gui/controls/edit.h"
#include "gui/controls/tracker.h"
#include "gui/editors/clipboard_io_manager.h"
#include "gui/editors/color_editor_field.h"
#include "gui/editors/preset_manager.h"

#include <array>

/// An editor for a color. The user picks the color from a field, moves a slider for each component, or types
/// a hexadecimal number. The caption has buttons for the clipboard and for presets.
class VoColorEditor final : public VoPanel {
public:
    /// The editor writes its changes to `color`, which may refer to a variable of the caller. The editor
    /// displays white until `SetColor` or `BindColor` is called, even if `color` has another value.
    explicit VoColorEditor(VoControl* parent, const VoString& name = {},
                           const VoValueSource<VoColor>& color = VoColor(0xffffffff));

    VoColor GetColor() const;
    void SetColor(VoColor color);
    /// Applies the hexadecimal number that the user has typed, like the Enter key. If the text isn't a color,
    /// it is replaced by the current color.
    void ApplyTypedColor();
    /// Displays and edits `variable` from now on. If `variable` is null, the editor keeps the current color
    /// in a variable of its own.
    void BindColor(VoColor* variable);

    VoPoint ComputeMinimalSize() override { return {ScaleWidth(32), ScaleHeight(32)}; }
    void PaintContent(VoDrawer& drawer) const override;
    void LoadXmlAttributes(const VoXMLItem& element) override;
    bool SaveState(VoXMLItem& state) const override;
    /// Ignores the saved color if the editor is a window, because the code that opens the window sets the
    /// color.
    void LoadState(const VoXMLItem& state) override;

private:
    enum Component { kRed, kGreen, kBlue, kAlpha, kHue, kSaturation, kValue, kComponentCount };

    void AddSlider(VoLayout& grid, Component component, const VoString& name);
    std::uint8_t GetComponent(Component component) const;
    /// Writes the color to `color_`, and shows it in all controls except `field_`, which already shows it.
    void StoreAndShowColor(VoColor color);
    void OnHsvChanged();
    void LoadColor(const VoXMLItem& state);
    /// Makes the strip in `field_` show hue, saturation or value, depending on which check box is on.
    void UpdateStripComponent();

    VoValueSource<VoColor> color_;
    std::array<std::shared_ptr<VoValueNumber<int>>, kComponentCount> componentValues_;
    std::array<VoTracker*, kComponentCount> sliders_{};
    std::array<VoCheckBox*, 3> stripCheckBoxes_{};
    VoCheckBoxGroup stripCheckBoxGroup_;
    VoClipboardIOManager clipboardManager_;
    std::unique_ptr<VoPresetManager> presets_;
    VoColorEditorField& field_;
    VoEdit* hexEdit_;
};
