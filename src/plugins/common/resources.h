#pragma once

#include "data/resources/resource_library.h"

/// The library's own resources. They are read when they are first asked for.
const VoResourceLibrary& VoGetGlobalResources();

/// The resources of a pack or, when it gives none, of the file that is named like the module but ends in
/// ".vorf". Empty when both fail: the library works without them as far as it can.
VoResourceLibrary VoLoadGlobalResources(std::span<const std::byte> pack, const VoString& modulePath);
