#pragma once

#include <cstddef>

/// Asks the system to back a large block of memory with large pages. Filling it for the first time then takes
/// half as long or less. What is too small for one stays as it is.
void VoUseLargePages(void* block, std::size_t size);
