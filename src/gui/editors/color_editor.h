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

/// Edits a colour by mouse, by its components and as text. Its caption has buttons for the clipboard and for
/// presets.
class VoColorEditor final : public VoPanel {
public:
    /// Changes go into the colour, which may be a variable of somebody else. Shows white until a colour is set.
    explicit VoColorEditor(VoControl* parent, const VoString& name = {},
                           const VoValueSource<VoColor>& color = VoColor(0xffffffff));

    /// What is shown.
    VoColor GetColor() const;
    void SetColor(VoColor color);
    /// Takes the colour that stands in the edit, as Enter does there. What is no colour changes nothing.
    void TakeTypedColor();
    /// Shows and changes a variable from now on; null takes the colour back, with its value.
    void BindColor(VoColor* variable);

    VoPoint ComputeMinimalSize() override { return {ScaleWidth(32), ScaleHeight(32)}; }
    void PaintContent(VoDrawer& drawer) const override;
    void LoadXmlAttributes(const VoXMLItem& element) override;
    bool SaveState(VoXMLItem& state) const override;
    /// An editor that is a window itself shows the colour that it was given, not the one of last time.
    void LoadState(const VoXMLItem& state) override;

private:
    enum Component { kRed, kGreen, kBlue, kAlpha, kHue, kSaturation, kValue, kComponentCount };

    void AddTracker(VoLayout& grid, Component component, const VoString& name);
    std::uint8_t GetComponent(Component component) const;
    /// Shows the colour beside the field, and writes it into the variable.
    void TakeColor(VoColor color);
    void TakeHsv();
    void LoadColor(const VoXMLItem& state);
    /// The field shows the component that is checked.
    void UpdateMode();

    VoValueSource<VoColor> color_;
    std::array<std::shared_ptr<VoValueNumber<int>>, kComponentCount> values_;
    std::array<VoTracker*, kComponentCount> trackers_{};
    std::array<VoCheckBox*, 3> modes_{};
    VoCheckBoxGroup modeGroup_;
    VoClipboardIOManager clipboard_;
    std::unique_ptr<VoPresetManager> presets_;
    VoColorEditorField& field_;
    VoEdit* hex_;
};
