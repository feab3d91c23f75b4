#pragma once

#include "gui/control/panel.h"
#include "host/library.h"
#include "host/window/parameter_column_layout.h"
#include "host/window/scrolling_column_layout.h"

class VoCheckBox;
class VoContentDataRef;
class VoParameterValue;

/// A window that shows a plug-in. The panel "parameters" has a control for each parameter. The container
/// "editor" has the plug-in's own panel.
///
/// When the user changes a parameter, the plug-in applies it at once, and the plug-in's listeners are
/// notified with `kVoSettingsChanged`. When the plug-in changes a parameter itself, the controls show the new
/// value.
class VoHostPluginWindow final : public VoWindow {
public:
    /// Creates a window whose name and caption are the plug-in's name. The window's position and size are
    /// saved under this name and restored the next time.
    VoHostPluginWindow(VoHostPlugin& plugin, const VoString& name, VoPoint size = {1, 1});
    ~VoHostPluginWindow() override { ClosePanel(); }

    void OpenPanel();
    void ClosePanel();
    void LoadSettings(const VoString& path);
    void SaveSettings(const VoString& path);
    /// Updates the controls after the parameters have changed.
    void UpdateParameterControls();

    void Layout() override;
    bool PreviewEvent(VoControl* child, const VoInputEvent& event) override {
        return windowLayout_.ConsumesWheel(event) || windowLayout_.ConsumesKey(event) ||
               VoWindow::PreviewEvent(child, event);
    }
    bool OnBorderMouseDown(const VoInputEvent& event) override {
        return windowLayout_.OnUnhandledEvent(event) || VoWindow::OnBorderMouseDown(event);
    }

private:
    void AddLoadAndSaveButtons();
    void ShowFileDialog(bool isSaving);
    void AddParameterControls();
    void AddParameterControl(VoParameterDescriptor& parameter);
    void AddCheckBox(VoParameterDescriptor& parameter, const VoContentDataRef& caption);
    /// Connects a control, so that the plug-in and its listeners are notified when the user changes the
    /// parameter.
    void ConnectControl(VoControl& control, const VoParameterDescriptor& parameter,
                        const std::shared_ptr<VoParameterValue>& value);
    void UpdateCheckBoxes();

    VoHostPlugin& plugin_;
    VoScrollingColumnLayout& windowLayout_;
    VoPanel& parameterPanel_;
    VoParameterColumnLayout& parameterLayout_;
    struct SwitchControl {
        VoCheckBox& checkBox;
        const VoParameterDescriptor& parameter;
    };
    std::vector<SwitchControl> switches_;
    VoContainer* pluginPanel_ = nullptr; ///< null while the plug-in's panel is closed
    bool needsInitialSize_;              ///< `OpenPanel` still has to set a default size
};
