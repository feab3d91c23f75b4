/*
 * Runs the life cycle that all panels share: copy the settings, create the controls, update them,
 * and repeat the copying and updating whenever settings are loaded.
 */
#include "plugins/panels/settings_panel.h"

#include "gui/control/value_control.h"
#include "gui/dialogs/message_dialog.h"

namespace {

void RefreshSlidersBelow(VoControl& control) {
    if (dynamic_cast<VoControlValue*>(&control))
        control.Invalidate(); // discards the cached text
    for (const auto& child : control.GetChildren())
        RefreshSlidersBelow(*child);
}

} // namespace

void VoSettingsPanel::Open(VoControl& parent) {
    parent_ = &parent;
    // Don't save the state of the controls with the window, because another plug-in may use the same window
    // later.
    parent.GetOptions().savesChildStates = false;
    ReadSettingsAndVersion();
    // Must precede CreateControls, which may choose a smaller repaint target.
    invalidator_.SetControl(&parent);
    CreateControls(parent);
    UpdateControls();
    isOpen_ = true;
}

void VoSettingsPanel::Close() {
    // The state is reset before OnClosed, so code called from there already finds the panel closed
    // and without a parent.
    isOpen_ = false;
    parent_ = nullptr;
    invalidator_.SetControl(nullptr);
    OnClosed();
}

void VoSettingsPanel::OnSettingsLoaded() {
    ReadSettingsAndVersion();
    UpdateControls();
    RefreshSliders();
    if (parent_)
        parent_->Repaint();
}

void VoSettingsPanel::RefreshSliders() {
    if (parent_)
        RefreshSlidersBelow(*parent_);
}

void VoSettingsPanel::OnParametersChanged() {
    UpdateAfterParameterChange();
    if (parent_)
        parent_->Repaint();
}

void VoSettingsPanel::ReadSettingsAndVersion() {
    const VoPlugin::EditScope edit(plugin_);
    // The version and the settings are read under the same lock, so that they belong together when
    // EditSettings passes the version back.
    settingsVersion_ = plugin_.GetSettingsVersion();
    ReadSettings();
}

void VoSettingsPanel::ShowError(const VoException& error) {
    if (parent_)
        VoShowErrorBox(error.GetMessage(), parent_);
    else
        VoReportFailure("VoSettingsPanel::ShowError");
}
