#pragma once

#include "audio/plugin/plugin.h"
#include "core/error/exception.h"
#include "gui/control/invalidator.h"
#include "gui/control/panel.h"
#include "gui/controls/button.h"
#include "gui/controls/tracker.h"

/// Base of the panels of this library's plug-ins.
///
/// A panel edits copies. `ReadSettings` takes them from the plug-in, controls are bound to them, and `Edit` hands
/// them back. So no control touches what another thread reads, and the plug-in hears every change in one way.
///
/// Controls end with the host's parent, the panel with its plug-in: graphs, axes and formatters are members or
/// capture members, since the host paints controls until it destroys them. Pointers to controls are `VoLink`s,
/// or end in `OnClosed`: events that were posted before may still come. A menu or dialog runs a loop in which
/// the host may even end the plug-in: hold a link to the panel over it.
class VoSettingsPanel : public VoPluginPanel, public VoLinkTarget {
public:
    explicit VoSettingsPanel(VoPlugin& plugin) : plugin_(plugin) {}

    void Open(VoControl& parent) final;
    void Close() final;
    void OnSettingsLoaded() final;
    void OnParametersChanged() final;
    void RequestRepaint() final { invalidator_.RequestRepaint(); }

protected:
    /// Takes copies of what the panel edits. The edit lock is held: touch no control.
    virtual void ReadSettings() {}
    /// Makes the controls.
    virtual void Build(VoControl& parent) = 0;
    /// The copies are others than before. Whatever controls don't follow by themselves, such as the picture on a
    /// button, is brought up to date here; also called at the end of `Open`.
    virtual void ShowSettings() {}
    /// The host changed parameters. The panel is painted anew anyway.
    virtual void ShowParameters() {}
    virtual void OnClosed() {}

    /// Trackers show the copies as they are now.
    void ShowValues();

    /// What the host gave the panel to live in; null while it is closed.
    VoControl* GetParent() const { return parent_; }
    /// From the end of `Open` on: the host knows the controls.
    bool IsOpen() const { return isOpen_; }
    /// What a plug-in's requests repaint, in place of the whole panel: something that moves with the sound.
    void SetDisplay(VoControl& display) { invalidator_.SetControl(&display); }

    /// Hands copies back: `change` puts them in place under the edit lock. The host hears of it, and the plug-in
    /// updates what follows from them.
    void Edit(const std::function<void()>& change) { plugin_.EditSettings(version_, change); }
    /// The same for what isn't saved: the host needn't hear of it.
    void EditQuietly(const std::function<void()>& change) { plugin_.EditSettingsQuietly(version_, change); }

    /// Calls a function for every event. What it raises, a person reads.
    template <class Event, class Function>
    void Connect(Event& event, Function function) {
        event.Connect(*this, [this, function = std::move(function)] {
            const VoLink<VoSettingsPanel> self(this);
            try {
                function();
            } catch (const VoException& error) {
                if (self)
                    ShowError(error);
            }
        });
    }

    /// A tracker with its help. `change` is called for what a person does with it.
    template <class Function>
    VoTracker& AddTracker(VoControl& parent, const VoString& name, std::shared_ptr<VoValue> value,
                          const VoString& help, Function change) {
        auto& tracker = parent.Add<VoTracker>(name, std::move(value));
        tracker.SetHelp(help);
        Connect(tracker.GetChangeEvent(), std::move(change));
        return tracker;
    }
    /// The same in a row of its own, behind a label.
    template <class Function>
    VoTracker& AddTracker(VoPanel& parent, const VoContentDataRef& label, const VoString& name,
                          std::shared_ptr<VoValue> value, const VoString& help, Function change) {
        auto& tracker = AddTracker(parent, name, std::move(value), help, std::move(change));
        parent.AddLabeledControl(label, tracker);
        return tracker;
    }
    template <class Function>
    VoButton& AddButton(VoControl& parent, const VoString& name, const VoContentDataRef& content,
                        const VoString& help, Function click) {
        auto& button = parent.Add<VoButton>(name, content);
        button.SetHelp(help);
        Connect(button.GetClickEvent(), std::move(click));
        return button;
    }
    /// A button that stays down while `state` is on.
    template <class Function>
    VoButton& AddSwitch(VoControl& parent, const VoString& name, const VoContentDataRef& content, bool& state,
                        const VoString& help, Function click) {
        VoButton& button = AddButton(parent, name, content, help, std::move(click));
        button.SetSwitchable(true);
        button.BindSwitchState(&state);
        return button;
    }

private:
    void TakeSettings();
    void ShowError(const VoException& error);

    VoPlugin& plugin_;
    std::uint32_t version_ = 0; ///< of the settings that the copies are from
    VoLink<VoControl> parent_;
    bool isOpen_ = false;
    VoControlInvalidator invalidator_;
};
