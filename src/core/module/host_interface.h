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

/// What the host hands over when it initialises the library.
struct VoLibraryInitBlock {
    const VoHostMemoryTable* memory;
    /// Re-entrant; guards all events. It must outlive the library.
    VoSynchronizer* lock;
    /// The library's file.
    VoString path;
};
static_assert(sizeof(VoLibraryInitBlock) == 32);

/// The host's window system. As a dispatcher it calls `DeliverNext` on its user-interface thread until
/// nothing waits, whenever `WakeUp` was called. The library never deletes it.
///
/// Whatever the controls of host and library share hangs here, for each side has its own copy of the toolkit.
/// A host that shows nothing has neither style nor window manager, and makes no controls.
class VoWindowsConfiguration : public VoEventTarget {
public:
    virtual VoEmulatedSynchronizer& GetGuiLock() = 0;
    /// The system's clipboard, when the host has access to one; called on the user-interface thread.
    virtual VoHostClipboard* GetClipboard() { return nullptr; }

    /// How controls look whose window has no style of its own.
    virtual VoStyle* GetDefaultStyle() { return nullptr; }
    virtual VoWindowManager* GetWindowManager() { return nullptr; }
    /// The program, whose name the folder of its windows' saved states bears.
    virtual VoModule* GetApplicationModule() { return nullptr; }
    /// Somebody pressed F1 over this control, which says more by `GetHelpText`.
    virtual void ShowHelp(VoControl&) {}

    /// Every window that exists, in the order in which they were made. They enter and leave by themselves.
    VoVector<VoControl*>& GetWindows() { return windows_; }

private:
    VoVector<VoControl*> windows_;
};

/// Null until the host has given one through the service "VoWindowsConfiguration".
VoWindowsConfiguration* VoGetWindowsConfiguration();
void VoSetWindowsConfiguration(VoWindowsConfiguration* configuration);

/// Holds the GUI lock for a scope. Without a host's windows there is nothing to hold.
class VoGuiLock : public VoScopedEmulatedLock {
public:
    explicit VoGuiLock(VoWindowsConfiguration* windows = VoGetWindowsConfiguration())
        : VoScopedEmulatedLock(windows ? &windows->GetGuiLock() : nullptr, VoLockMode::kExclusive) {}
};
