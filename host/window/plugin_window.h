#pragma once

#include "gui/control/panel.h"
#include "host/library.h"
#include "host/window/parameter_columns.h"
#include "host/window/scrolled_column.h"

class VoCheckBox;
class VoContentDataRef;
class VoParameterValue;

/// The window of a plug-in: a panel "parameters" with a control for each, and the plug-in's own panel in the
/// container "editor". What is changed here, the plug-in hears at once, and whoever listens to it hears
/// `kVoSettingsChanged`; what the plug-in changes is shown.
class VoHostPluginWindow final : public VoWindow {
public:
    /// The window is named like the plug-in, and keeps its place and size between starts.
    VoHostPluginWindow(VoHostPlugin& plugin, const VoString& name, VoPoint size = {1, 1});
    ~VoHostPluginWindow() override { ClosePanel(); }

    void OpenPanel();
    void ClosePanel();
    void LoadSettings(const VoString& path);
    void SaveSettings(const VoString& path);
    /// The plug-in's parameters have other values.
    void ShowParameters();

    void Layout() override;
    bool PreviewEvent(VoControl* child, const VoInputEvent& event) override {
        return column_.KeepsWheel(event) || VoWindow::PreviewEvent(child, event);
    }
    bool OnBorderMouseDown(const VoInputEvent& event) override {
        return column_.OnUnusedEvent(event) || VoWindow::OnBorderMouseDown(event);
    }

private:
    void AddFileButtons();
    void ChooseFile(bool isSaving);
    void AddParameters();
    void AddParameter(VoParameterDescriptor& parameter);
    void AddSwitch(VoParameterDescriptor& parameter, const VoContentDataRef& caption);
    /// The plug-in and the host hear what a person does to the parameter.
    void Listen(VoControl& control, const VoParameterDescriptor& parameter,
                const std::shared_ptr<VoParameterValue>& value);
    void ShowSwitches();

    VoHostPlugin& plugin_;
    VoScrolledColumn& column_;
    VoPanel& parameters_;
    VoParameterColumns& columns_;
    struct Switch {
        VoCheckBox& box;
        const VoParameterDescriptor& parameter;
    };
    std::vector<Switch> switches_;
    VoContainer* panel_ = nullptr; ///< while the plug-in's panel is open
    bool takesFirstSize_;          ///< that of a new window
};
