#pragma once

#include <cstddef>
#include <span>

/// Returns the resource library that the build creates from the files in resources/. Callers must link the
/// CMake target vo_resource_pack.
std::span<const std::byte> VoGetResourcePack();
