#include "plugins/panels/settings_panel.h"

#include "gui/control/value_control.h"
#include "gui/dialogs/message_dialog.h"

namespace {

void ShowValuesBelow(VoControl& control) {
    if (dynamic_cast<VoControlValue*>(&control))
        control.Invalidate(); // it keeps its text
    for (const auto& child : control.GetChildren())
        ShowValuesBelow(*child);
}

} // namespace

void VoSettingsPanel::Open(VoControl& parent) {
    parent_ = &parent;
    // What a window remembers of a closed panel are the settings of another plug-in.
    parent.Options().saveSubControlState = false;
    TakeSettings();
    invalidator_.SetControl(&parent);
    Build(parent);
    ShowSettings();
    isOpen_ = true;
}

void VoSettingsPanel::Close() {
    isOpen_ = false;
    parent_ = nullptr;
    invalidator_.SetControl(nullptr);
    OnClosed();
}

void VoSettingsPanel::OnSettingsLoaded() {
    TakeSettings();
    ShowSettings();
    ShowValues();
    if (parent_)
        parent_->Repaint();
}

void VoSettingsPanel::ShowValues() {
    if (parent_)
        ShowValuesBelow(*parent_);
}

void VoSettingsPanel::OnParametersChanged() {
    ShowParameters();
    if (parent_)
        parent_->Repaint();
}

void VoSettingsPanel::TakeSettings() {
    const VoPlugin::EditScope edit(plugin_);
    version_ = plugin_.GetSettingsVersion();
    ReadSettings();
}

void VoSettingsPanel::ShowError(const VoException& error) {
    if (parent_)
        VoShowErrorBox(error.GetMessage(), parent_);
    else
        VoReportFailure("VoSettingsPanel::ShowError");
}
