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

VoHostPluginWindow::VoHostPluginWindow(VoHostPlugin& plugin, const VoString& name, VoPoint size)
    : VoWindow(nullptr, name, name, size), plugin_(plugin), column_(AddLayout<VoScrolledColumn>()),
      parameters_(Add<VoPanel>("parameters")), columns_(parameters_.AddLayout<VoParameterColumns>()),
      takesFirstSize_(size.x <= 1) {
    // The settings of a plug-in are its own: a new one never starts with those of the last.
    Options().saveSubControlState = false;
    Options().closeOnEscape = false; // that is for what opens over it
    column_.Place(parameters_);
    parameters_.Hints().ratio.y = 0;
    AddFileButtons();
    AddParameters();
    plugin.GetNotifiedEvent().Connect(*this, [this] { ShowParameters(); });
    plugin.GetPanelChangedEvent().Connect(*this,
                                          [this] { VoGrowOnScreen(*this, [this] { ResetStyleSizes(); }); });
}

void VoHostPluginWindow::Layout() {
    if (columns_.IsOutdated(parameters_))
        ResetStyleSizes();
    VoWindow::Layout();
}

void VoHostPluginWindow::AddFileButtons() {
    const auto add = [this](const VoString& name, VoStdIcon icon, const VoString& text, bool isSaving) {
        VoCaptionButton& button = AddCaptionButton(std::make_unique<VoCaptionButton>(name, icon));
        button.SetText(text);
        button.GetClickEvent().Connect(*this, [this, isSaving] { ChooseFile(isSaving); });
    };
    add("load", VoStdIcon::kLoad, "Load the settings of the plug-in from a file.", false);
    add("save", VoStdIcon::kSave, "Save the settings of the plug-in to a file.", true);
}

void VoHostPluginWindow::ChooseFile(bool isSaving) {
    VoFileDialog dialog("settings", isSaving, isSaving ? "Save settings" : VoString("Load settings"),
                        {{"Settings", {"xml"}}});
    if (dialog.ShowModal(this) != static_cast<int>(VoModalValue::kOk))
        return;
    try {
        if (isSaving)
            return SaveSettings(dialog.GetFilePath());
        const int told = plugin_.GetChangeCount();
        LoadSettings(dialog.GetFilePath());
        if (plugin_.GetChangeCount() == told) // instruments with files tell it themselves
            plugin_.OnNotification(kVoSettingsChanged);
    } catch (const VoException& failure) {
        VoShowErrorBox(failure.GetMessage(), this);
    }
}

void VoHostPluginWindow::AddParameters() {
    constexpr int kComfortableWidth = 340;
    for (VoParameterDescriptor& parameter : plugin_.GetParameters())
        AddParameter(parameter);
    parameters_.SetMinimalClientSize({kComfortableWidth, 0});
    parameters_.SetVisible(!parameters_.GetChildren().empty());
}

void VoHostPluginWindow::AddParameter(VoParameterDescriptor& parameter) {
    if (parameter.kind == VoParameterKind::kNone)
        return;
    const VoContentDataRef caption({.text = parameter.caption});
    if (parameter.kind == VoParameterKind::kSwitch) {
        AddSwitch(parameter, caption);
        return;
    }
    auto& label = parameters_.Add<VoStatic>(parameter.identifier + "Label", caption);
    label.Hints().ratio = {0, 0};
    if (parameter.kind == VoParameterKind::kHeading) {
        label.SetFont(VoStdFont::kBold);
        columns_.PlaceHeading(label);
        return;
    }
    VoControl* control = nullptr;
    const auto value = std::make_shared<VoParameterValue>(parameter);
    if (parameter.kind == VoParameterKind::kChoice) {
        control = &parameters_.Add<VoSwitcher>(parameter.identifier, value);
    } else {
        constexpr int kTrackerWidth = 160;
        control = &parameters_.Add<VoTracker>(parameter.identifier, value);
        control->SetMinimalClientSize({kTrackerWidth, 0});
    }
    columns_.PlaceLabeled(label, *control);
    control->SetLabel(&label);
    Listen(*control, parameter, value);
}

void VoHostPluginWindow::Listen(VoControl& control, const VoParameterDescriptor& parameter,
                                const std::shared_ptr<VoParameterValue>& value) {
    control.SetHelp(parameter.help);
    control.GetChangeEvent().Connect(*this, [this, value] {
        if (value->TakeChange())
            plugin_.OnNotification(kVoSettingsChanged);
        plugin_.Call(kVoUpdateParameters, 0);
    });
}

void VoHostPluginWindow::AddSwitch(VoParameterDescriptor& parameter, const VoContentDataRef& caption) {
    // The box keeps a state of its own: the audio thread reads the parameter meanwhile.
    auto& box = parameters_.Add<VoCheckBox>(parameter.identifier, caption);
    box.Hints().ratio.x = 0;
    columns_.PlaceAlone(box);
    switches_.push_back({box, parameter});
    ShowSwitches();
    const auto value = std::make_shared<VoParameterValue>(parameter);
    box.GetChangeEvent().Connect(
        *this, [&box, value] { value->SetByIndex(box.GetState() == VoCheckBoxState::kOff ? 0 : 1); });
    Listen(box, parameter, value);
}

void VoHostPluginWindow::ShowSwitches() {
    for (const auto& [box, parameter] : switches_)
        box.SetState(parameter.IsOn() ? VoCheckBoxState::kOn : VoCheckBoxState::kOff);
}

void VoHostPluginWindow::ShowParameters() {
    ShowSwitches();
    for (const auto& control : parameters_.GetChildren())
        control->Invalidate();
}

void VoHostPluginWindow::OpenPanel() {
    if (!panel_) {
        panel_ = &Add<VoContainer>("editor");
        column_.Place(*panel_);
        plugin_.Call(kVoOpenPanel, static_cast<VoControl*>(panel_));
    }
    const bool hasPanel = !panel_->GetChildren().empty();
    panel_->SetVisible(hasPanel);
    ResetStyleSizes();
    // Curves are drawn by hand: they get room, unless somebody has chosen a size.
    constexpr VoPoint kFirstSize = {640, 480};
    const VoPoint room = VoGetControlScreenWorkArea(GetOwner()).GetSize();
    if (std::exchange(takesFirstSize_, false) && hasPanel)
        SetSize({std::min(ScaleWidth(kFirstSize.x), room.x), std::min(ScaleHeight(kFirstSize.y), room.y)});
}

void VoHostPluginWindow::ClosePanel() {
    if (!panel_)
        return;
    plugin_.Call(kVoClosePanel, static_cast<VoControl*>(panel_));
    // With the layouts that the plug-in has put there.
    Remove(*std::exchange(panel_, nullptr));
}

void VoHostPluginWindow::LoadSettings(const VoString& path) {
    VoLoadSettingsFile(plugin_, GetName(), path);
    ShowParameters();
}

void VoHostPluginWindow::SaveSettings(const VoString& path) {
    VoSaveSettingsFile(plugin_, GetName(), path);
}
