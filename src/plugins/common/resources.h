#pragma once

#include "data/resources/resource_library.h"

/// The library's own resources. They are read when they are first asked for.
const VoResourceLibrary& VoGetResources();

/// What `VoGetResources` answers for a pack and a module: the pack's resources or, when it has none, those of
/// the file that is named like the module but ends in ".vorf".
VoResourceLibrary VoLoadResources(std::span<const std::byte> pack, const VoString& modulePath);
