#pragma once

#include <cstdint>

/// Returns whether the computer has `size` bytes of free memory, including swap space on disks. Returns true
/// if the system doesn't provide this information.
bool VoHasFreeMemory(std::int64_t size);
