#pragma once

#include <cstddef>

/// Returns whether the computer has `size` bytes of free memory. Ask this before allocating a large block,
/// because Linux also provides blocks that it has no memory for, and ends the program when they are used.
bool VoHasFreeMemory(std::size_t size);
