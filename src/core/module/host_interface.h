#pragma once

#include "core/event/event_target.h"
#include "core/memory/memory_hooks.h"
#include "core/text/string.h"
#include "core/thread/gui_lock.h"

class VoHostClipboard;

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
class VoWindowsConfiguration : public VoEventTarget {
public:
    virtual VoEmulatedSynchronizer& GetGuiLock() = 0;
    /// The system's clipboard, when the host has access to one; called on the user-interface thread.
    virtual VoHostClipboard* GetClipboard() { return nullptr; }
};

/// Null until the host has given one through the service "VoWindowsConfiguration".
VoWindowsConfiguration* VoGetWindowsConfiguration();
void VoSetWindowsConfiguration(VoWindowsConfiguration* configuration);
