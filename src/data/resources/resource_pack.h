#pragma once

#include <cstddef>
#include <span>

/// The resource library that the build makes of the files in resources/. Link vo_resource_pack for it.
std::span<const std::byte> VoGetResourcePack();
