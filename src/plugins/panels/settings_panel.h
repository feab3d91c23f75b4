#pragma once

#include "audio/plugin/plugin.h"
#include "core/error/exception.h"
#include "gui/control/invalidator.h"
#include "gui/control/panel.h"
#include "gui/controls/button.h"
#include "gui/controls/tracker.h"

/// The base class of this library's panels.
///
/// A panel edits copies of the plug-in's settings. `ReadSettings` copies them from the plug-in, controls are
/// bound to the copies, and `EditSettings` applies them to the plug-in. So controls never access data that
/// another thread reads, and the plug-in receives all changes in the same way.
///
/// The host destroys the controls together with their parent, and the plug-in destroys the panel. This has
/// some consequences:
/// - The host paints the controls until it destroys them. So graphs, axes and formatters that they use must
///   be members of the panel.
/// - Events from the queue may arrive after the controls have been destroyed. So pointers to controls are
///   `VoLink`s, or `OnClosed` resets them.
/// - A menu or a dialog runs an event loop, in which the host may even destroy the plug-in. So hold a
///   `VoLink` to the panel during such a loop.
class VoSettingsPanel : public VoPluginPanel, public VoLinkTarget {
public:
    explicit VoSettingsPanel(VoPlugin& plugin) : plugin_(plugin) {}

    void Open(VoControl& parent) final;
    void Close() final;
    void OnSettingsLoaded() final;
    void OnParametersChanged() final;
    void RequestRepaint() final { invalidator_.RequestRepaint(); }

protected:
    /// Copies the settings that the panel edits. It is called under the edit lock, so it must not access
    /// controls.
    virtual void ReadSettings() {}
    virtual void CreateControls(VoControl& parent) = 0;
    /// Updates everything that doesn't follow the copied settings automatically, such as the icon of a
    /// button. It is called after the copies have changed, and at the end of `Open`.
    virtual void UpdateControls() {}
    /// Updates the panel after the host has changed parameters. The caller then repaints the panel.
    virtual void UpdateAfterParameterChange() {}
    virtual void OnClosed() {}

    /// Updates all sliders to the values in the panel's copy of the settings.
    void RefreshSliders();

    /// Returns the control that the host provides for the panel, or null while the panel is closed.
    VoControl* GetParent() const { return parent_; }
    /// Returns whether `Open` has finished. Later changes of the panel's size must be reported to the host.
    bool IsOpen() const { return isOpen_; }
    /// Sets the control that `RequestRepaint` repaints, instead of the whole panel. This is usually a graph
    /// that changes with the sound.
    void SetRepaintTarget(VoControl& control) { invalidator_.SetControl(&control); }

    /// Applies edited settings to the plug-in: calls `change` under the edit lock, notifies the host, and
    /// updates the plug-in.
    void EditSettings(const std::function<void()>& change) { plugin_.EditSettings(settingsVersion_, change); }
    /// Calls `change` under the edit lock, but doesn't notify the host. Use this function for values that
    /// aren't saved.
    void EditSettingsWithoutNotification(const std::function<void()>& change) {
        plugin_.EditSettingsWithoutNotification(settingsVersion_, change);
    }

    /// Calls `handler` whenever the event is fired. If `handler` throws, shows the message to the user.
    template <class Event, class Function>
    void Connect(Event& event, Function handler) {
        event.Connect(*this, [this, function = std::move(handler)] {
            const VoLink<VoSettingsPanel> self(this);
            try {
                function();
            } catch (const VoException& error) {
                if (self)
                    ShowError(error);
            }
        });
    }

    /// Adds a slider. `onChange` is called when the user moves the slider.
    template <class Function>
    VoTracker& AddSlider(VoControl& parent, const VoString& name, std::shared_ptr<VoValue> value,
                         const VoString& help, Function onChange) {
        auto& slider = parent.Add<VoTracker>(name, std::move(value));
        slider.SetHelp(help);
        Connect(slider.GetChangeEvent(), std::move(onChange));
        return slider;
    }
    /// Adds a slider with a label, in a separate row.
    template <class Function>
    VoTracker& AddSlider(VoPanel& parent, const VoContentDataRef& label, const VoString& name,
                         std::shared_ptr<VoValue> value, const VoString& help, Function onChange) {
        auto& slider = AddSlider(parent, name, std::move(value), help, std::move(onChange));
        parent.AddLabeledControl(label, slider);
        return slider;
    }
    template <class Function>
    VoButton& AddButton(VoControl& parent, const VoString& name, const VoContentDataRef& content,
                        const VoString& help, Function onClick) {
        auto& button = parent.Add<VoButton>(name, content);
        button.SetHelp(help);
        Connect(button.GetClickEvent(), std::move(onClick));
        return button;
    }
    /// Adds a button that toggles `state`, and stays pressed while `state` is true.
    template <class Function>
    VoButton& AddToggleButton(VoControl& parent, const VoString& name, const VoContentDataRef& content,
                              bool& state, const VoString& help, Function onClick) {
        VoButton& button = AddButton(parent, name, content, help, std::move(onClick));
        button.SetSwitchable(true);
        button.BindSwitchState(&state);
        return button;
    }

private:
    void ReadSettingsAndVersion();
    void ShowError(const VoException& error);

    VoPlugin& plugin_;
    std::uint32_t settingsVersion_ = 0; ///< version of the settings that `ReadSettings` has copied
    VoLink<VoControl> parent_;
    bool isOpen_ = false;
    VoControlInvalidator invalidator_;
};
