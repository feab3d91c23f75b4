#pragma once

#include "data/resources/resource_library.h"

/// Returns the library's own resources, such as icons. The first call loads them.
const VoResourceLibrary& VoGetGlobalResources();

/// Loads resources from `pack`. If that fails, loads them from a file next to the module, which has the
/// module's name and the extension "vorf". If that fails, too, returns no resources, because the library also
/// works without them.
VoResourceLibrary VoLoadGlobalResources(std::span<const std::byte> pack, const VoString& modulePath);
