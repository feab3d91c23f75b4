#pragma once

#include "core/event/event_target.h"
#include "core/memory/memory_hooks.h"
#include "core/text/string.h"
#include "core/thread/gui_lock.h"

class VoControl;
class VoHostClipboard;
class VoModule;
class VoStyle;
class VoWindowManager;

/// The data that the host passes to the library for its initialization.
struct VoLibraryInitBlock {
    const VoHostMemoryTable* memory;
    /// The re-entrant lock that protects all events. It must exist until the library is unloaded.
    VoSynchronizer* lock;
    /// The path from which the host has loaded the library.
    VoString path;
};
static_assert(sizeof(VoLibraryInitBlock) == 32);

/// The host's window system. It is also the dispatcher of all user-interface events: after each call of
/// `WakeUp`, the host calls `DeliverNextEvent` on the user-interface thread until it returns false. The
/// library never deletes this object.
///
/// The host and the library have separate copies of the toolkit. Everything that their controls share is
/// therefore stored here. A host without a user interface provides neither a style nor a window manager, and
/// creates no controls.
class VoWindowsConfiguration : public VoEventTarget {
public:
    virtual VoEmulatedSynchronizer& GetGuiLock() = 0;
    /// Returns the system's clipboard, or null if the host has no access to it. Called on the user-interface
    /// thread.
    virtual VoHostClipboard* GetClipboard() { return nullptr; }

    /// Returns the style of windows that have no style of their own.
    virtual VoStyle* GetDefaultStyle() { return nullptr; }
    virtual VoWindowManager* GetWindowManager() { return nullptr; }
    /// Returns the module of the host program. Windows save their states in a folder with the module's name.
    virtual VoModule* GetApplicationModule() { return nullptr; }
    /// Called when the user presses F1 or clicks the help button in the caption of a control. For F1, the
    /// control is the one under the mouse, or the window if the mouse is outside. `VoControl::GetHelpText`
    /// writes the control's help text to an XML element.
    virtual void ShowHelp(VoControl&) {}

    /// Returns all existing windows, oldest first. Windows add and remove themselves.
    VoVector<VoControl*>& GetWindows() { return windows_; }

private:
    VoVector<VoControl*> windows_;
};

/// Returns null until the host has called the service "VoWindowsConfiguration".
VoWindowsConfiguration* VoGetWindowsConfiguration();
void VoSetWindowsConfiguration(VoWindowsConfiguration* configuration);

/// Holds the GUI lock until the end of a scope. Does nothing if the host hasn't provided a
/// `VoWindowsConfiguration`.
class VoGuiLock : public VoScopedEmulatedLock {
public:
    explicit VoGuiLock(VoWindowsConfiguration* windows = VoGetWindowsConfiguration())
        : VoScopedEmulatedLock(windows ? &windows->GetGuiLock() : nullptr, VoLockMode::kExclusive) {}
};
