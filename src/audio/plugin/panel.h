#pragma once

#include "core/event/event_target.h"

#include <memory>

class VoControl;
class VoPlugin;

/// What a plug-in shows beside its parameters. The plug-in owns it from the first time that the host opens it
/// on, and knows no more of it than this: without panels it plays, saves and loads as well.
///
/// All but `RequestRepaint` is called on the user-interface thread, and with no lock held, since controls take
/// the GUI lock and that comes first.
class VoPluginPanel : public VoEventTarget {
public:
    /// Makes its controls below `parent`. Whatever this raises, `Close` follows.
    virtual void Open(VoControl& parent) = 0;
    /// The host is about to destroy the controls: forget them. Queued events may still come.
    virtual void Close() = 0;

    // What an open panel is told. It only shows: the plug-in's values are in place already.
    /// Any value may be another one, the parameters' too, and a curve may have lost the point that is being
    /// dragged.
    virtual void OnSettingsLoaded() = 0;
    /// The host changed parameters.
    virtual void OnParametersChanged() = 0;
    /// What is drawn looks different now. Comes on any thread, also from within a block of sound: leave a mark
    /// for the user-interface thread, and take no lock.
    virtual void RequestRepaint() = 0;
};

/// Makes the panel of a plug-in; null for one that has none.
using VoPluginPanelFactory = std::unique_ptr<VoPluginPanel> (*)(VoPlugin& plugin);

/// For the library, once, before the first plug-in. Without a factory the host shows parameters only.
void VoInstallPanelFactory(VoPluginPanelFactory factory);
