/*
 * Builds a window around a plug-in: generated controls for its parameters, the plug-in's own panel
 * below them, and caption buttons that load and save settings. Sliders and switchers work on the
 * parameter through a `VoParameterValue`, while check boxes keep a copy of the state that has to
 * be refreshed. User changes pass through the handler from `ConnectControl` to the plug-in and its
 * listeners. Changes from the plug-in come back through its notification event to
 * `UpdateParameterControls`.
 */
#include "host/window/plugin_window.h"

#include "core/error/exception.h"
#include "graphics/icons.h"
#include "gui/controls/check_box.h"
#include "gui/controls/static_text.h"
#include "gui/controls/switcher.h"
#include "gui/controls/tracker.h"
#include "gui/dialogs/file_dialog.h"
#include "gui/dialogs/message_dialog.h"
#include "host/look/style_base.h"
#include "host/settings_file.h"
#include "host/window/parameter_value.h"
#include "plugins/vo_audio_plugins.h"

// The default size of {1, 1} means that the caller has chosen none, so `OpenPanel` sets one later.
// The initializers use each other's results: the parameter layout is created in the panel, which
// must therefore be declared before it.
VoHostPluginWindow::VoHostPluginWindow(VoHostPlugin& plugin, const VoString& name, VoPoint size)
    : VoWindow(nullptr, name, name, size), plugin_(plugin),
      windowLayout_(AddLayout<VoScrollingColumnLayout>()), parameterPanel_(Add<VoPanel>("parameters")),
      parameterLayout_(parameterPanel_.AddLayout<VoParameterColumnLayout>()), needsInitialSize_(size.x <= 1) {
    // Leaves the parameters out of the window's saved state. A new plug-in must start with its initial
    // values, not with the values from an earlier window.
    GetOptions().savesChildStates = false;
    GetOptions().closesOnEscape = false; // Escape only closes menus and dialogs of this window
    windowLayout_.Place(parameterPanel_);
    parameterPanel_.GetLayoutHints().stretchFactor.y = 0;
    AddLoadAndSaveButtons();
    AddParameterControls();
    plugin.GetNotificationEvent().Connect(*this, [this] { UpdateParameterControls(); });
    plugin.GetPanelChangedEvent().Connect(
        *this, [this] { VoResizeAndKeepOnScreen(*this, [this] { ResetStyleSizes(); }); });
}

void VoHostPluginWindow::Layout() {
    // The number of columns depends on the window's width, so it is checked on each layout. Sizes
    // computed for the old count have to be discarded before the base class arranges the controls.
    if (parameterLayout_.HasOutdatedColumnCount(parameterPanel_))
        ResetStyleSizes();
    VoWindow::Layout();
}

void VoHostPluginWindow::AddLoadAndSaveButtons() {
    const auto addButton = [this](const VoString& name, VoStdIcon icon, const VoString& helpText,
                                  bool isSaving) {
        VoCaptionButton& button = AddCaptionButton(std::make_unique<VoCaptionButton>(name, icon));
        button.SetText(helpText);
        button.GetClickEvent().Connect(*this, [this, isSaving] { ShowFileDialog(isSaving); });
    };
    addButton("load", VoStdIcon::kLoad, "Load the settings of the plug-in from a file.", false);
    addButton("save", VoStdIcon::kSave, "Save the settings of the plug-in to a file.", true);
}

void VoHostPluginWindow::ShowFileDialog(bool isSaving) {
    VoFileDialog dialog("settings", isSaving, isSaving ? "Save settings" : VoString("Load settings"),
                        {{"Settings", {"xml"}}});
    if (dialog.ShowModal(this) != static_cast<int>(VoModalValue::kOk))
        return;
    try {
        if (isSaving)
            return SaveSettings(dialog.GetFilePath());
        // The count is read before loading, so that the comparison below shows whether loading has
        // already caused a notification.
        const int changeCount = plugin_.GetSettingsChangeCount();
        LoadSettings(dialog.GetFilePath());
        // Notifies the plug-in's listeners, unless `LoadSettings` has already done so. Instruments that play
        // files report the change themselves.
        if (plugin_.GetSettingsChangeCount() == changeCount)
            plugin_.OnNotification(kVoSettingsChanged);
    } catch (const VoException& failure) {
        // Failures of loading and saving both end here as a message. After a failed load, the
        // notification above is skipped.
        VoShowErrorBox(failure.GetMessage(), this);
    }
}

void VoHostPluginWindow::AddParameterControls() {
    constexpr int kMinWidth = 340;
    for (VoParameterDescriptor& parameter : plugin_.GetParameters())
        AddParameterControl(parameter);
    parameterPanel_.SetMinimalClientSize({kMinWidth, 0});
    // Parameters of the kind `kNone` add no control, so the panel can be empty even if the plug-in
    // has parameters.
    parameterPanel_.SetVisible(!parameterPanel_.GetChildren().empty());
}

void VoHostPluginWindow::AddParameterControl(VoParameterDescriptor& parameter) {
    if (parameter.kind == VoParameterKind::kNone)
        return;
    const VoContentDataRef caption({.text = parameter.caption});
    if (parameter.kind == VoParameterKind::kSwitch) {
        AddCheckBox(parameter, caption);
        return;
    }
    auto& label = parameterPanel_.Add<VoStatic>(parameter.identifier + "Label", caption);
    label.GetLayoutHints().stretchFactor = {0, 0};
    if (parameter.kind == VoParameterKind::kHeading) {
        label.SetFont(VoStdFont::kBold);
        parameterLayout_.PlaceHeading(label);
        return;
    }
    VoControl* control = nullptr;
    // The control and the change handler share this one object, because the handler asks it
    // whether the control's edit has changed the parameter.
    const auto value = std::make_shared<VoParameterValue>(parameter);
    if (parameter.kind == VoParameterKind::kChoice) {
        control = &parameterPanel_.Add<VoSwitcher>(parameter.identifier, value);
    } else {
        constexpr int kSliderWidth = 160;
        control = &parameterPanel_.Add<VoTracker>(parameter.identifier, value);
        control->SetMinimalClientSize({kSliderWidth, 0});
    }
    // The layout takes the next control for the value of this label, so both are placed together,
    // and only after the control exists.
    parameterLayout_.PlaceLabeled(label, *control);
    control->SetLabel(&label);
    ConnectControl(*control, parameter, value);
}

void VoHostPluginWindow::ConnectControl(VoControl& control, const VoParameterDescriptor& parameter,
                                        const std::shared_ptr<VoParameterValue>& value) {
    control.SetHelp(parameter.help);
    // The handler's copy of the pointer keeps the adapter alive. Listeners hear only of real
    // changes: if a slider sets the value that the parameter already has, the flag stays false.
    // The plug-in is still told to update its parameters on each event.
    control.GetChangeEvent().Connect(*this, [this, value] {
        if (value->TakeChangedFlag())
            plugin_.OnNotification(kVoSettingsChanged);
        plugin_.Call(kVoUpdateParameters, 0);
    });
}

void VoHostPluginWindow::AddCheckBox(VoParameterDescriptor& parameter, const VoContentDataRef& caption) {
    // The check box has a state of its own, which is copied to the parameter. If it used the variable of the
    // parameter directly, it would write without synchronization while the audio thread reads.
    auto& checkBox = parameterPanel_.Add<VoCheckBox>(parameter.identifier, caption);
    checkBox.GetLayoutHints().stretchFactor.x = 0;
    parameterLayout_.PlaceUnlabeled(checkBox);
    // Stores references, so the check box and the parameter must exist as long as they are in this
    // list.
    switches_.push_back({checkBox, parameter});
    // Sets the initial state before the handlers are connected, so that it can't be mistaken for a
    // change by the user.
    UpdateCheckBoxes();
    const auto value = std::make_shared<VoParameterValue>(parameter);
    // Writes the state to the parameter, which sets the changed flag if the value differs. The
    // handler that `ConnectControl` adds next takes this flag.
    checkBox.GetChangeEvent().Connect(*this, [&checkBox, value] {
        value->SetByIndex(checkBox.GetState() == VoCheckBoxState::kOff ? 0 : 1);
    });
    ConnectControl(checkBox, parameter, value);
}

void VoHostPluginWindow::UpdateCheckBoxes() {
    for (const auto& [checkBox, parameter] : switches_)
        checkBox.SetState(parameter.IsOn() ? VoCheckBoxState::kOn : VoCheckBoxState::kOff);
}

// Check boxes need the new state copied into them. The other controls read the parameter through
// their adapter, so redrawing them is enough.
void VoHostPluginWindow::UpdateParameterControls() {
    UpdateCheckBoxes();
    for (const auto& control : parameterPanel_.GetChildren())
        control->Invalidate();
}

// The plug-in is asked for its panel only if none is open. Further calls just update visibility
// and sizes.
void VoHostPluginWindow::OpenPanel() {
    if (!pluginPanel_) {
        pluginPanel_ = &Add<VoContainer>("editor");
        windowLayout_.Place(*pluginPanel_);
        plugin_.Call(kVoOpenPanel, static_cast<VoControl*>(pluginPanel_));
    }
    // A plug-in that has added no controls leaves the container empty. It is then hidden, but
    // still counts as open until `ClosePanel`.
    const bool hasPanel = !pluginPanel_->GetChildren().empty();
    pluginPanel_->SetVisible(hasPanel);
    ResetStyleSizes();
    // The window's first size, unless the caller has chosen one. It is large, because many panels have curves
    // that the user draws.
    constexpr VoPoint kInitialSize = {640, 480};
    const VoPoint workAreaSize = VoGetControlScreenWorkArea(GetOwner()).GetSize();
    // The exchange comes first in the condition, so the flag is cleared even if there is no panel.
    // The default size is thus applied at the first call or not at all.
    if (std::exchange(needsInitialSize_, false) && hasPanel)
        SetSize({std::min(ScaleWidth(kInitialSize.x), workAreaSize.x),
                 std::min(ScaleHeight(kInitialSize.y), workAreaSize.y)});
}

// Does nothing if no panel is open, so the destructor can call it in any case. The plug-in must be
// called while the container still exists, because it receives a pointer to it.
void VoHostPluginWindow::ClosePanel() {
    if (!pluginPanel_)
        return;
    plugin_.Call(kVoClosePanel, static_cast<VoControl*>(pluginPanel_));
    // Removes the container, too, because `kVoClosePanel` leaves the plug-in's controls and layouts in it.
    Remove(*std::exchange(pluginPanel_, nullptr));
}

void VoHostPluginWindow::LoadSettings(const VoString& path) {
    VoLoadSettingsFile(plugin_, GetName(), path);
    // Reached only if loading hasn't raised an exception. Listeners aren't notified here;
    // `ShowFileDialog` takes care of that.
    UpdateParameterControls();
}

void VoHostPluginWindow::SaveSettings(const VoString& path) {
    VoSaveSettingsFile(plugin_, GetName(), path);
}
