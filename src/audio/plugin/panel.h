#pragma once

#include "core/event/event_target.h"

#include <memory>

class VoControl;
class VoPlugin;

/// The panel of a plug-in, for settings that can't be expressed as parameters. The plug-in creates the panel
/// when the host opens it for the first time, and owns it from then on. Plug-ins also work without a panel.
///
/// All functions except `RequestRepaint` are called on the user-interface thread. The caller must not hold a
/// lock: controls acquire the GUI lock, which must be acquired before all other locks.
class VoPluginPanel : public VoEventTarget {
public:
    /// Creates the controls of the panel below `parent`. `Close` is called even if this function throws.
    virtual void Open(VoControl& parent) = 0;
    /// Resets all pointers to the controls, because the host destroys the controls after this call. Events
    /// that are already in the queue may still arrive.
    virtual void Close() = 0;

    // Notifications for an open panel. The plug-in has already applied the changes, so the panel only
    // displays them.

    /// Shows new settings. Any setting or parameter may have changed. For example, the point of a curve that
    /// the user is dragging may no longer exist.
    virtual void OnSettingsLoaded() = 0;
    /// Shows parameters that the host has changed.
    virtual void OnParametersChanged() = 0;
    /// Requests a repaint of the panel. Any thread may call this function, even while it processes a block.
    /// Implementations must therefore not acquire a lock. They should only set a flag for the user-interface
    /// thread.
    virtual void RequestRepaint() = 0;
};

/// A function that creates the panel of a plug-in, or returns null if the plug-in has none.
using VoPluginPanelFactory = std::unique_ptr<VoPluginPanel> (*)(VoPlugin& plugin);

/// Sets the function that creates panels. The library calls this once, before it creates the first plug-in.
/// Without such a function, plug-ins have no panels, and the host only shows their parameters.
void VoSetPanelFactory(VoPluginPanelFactory factory);
