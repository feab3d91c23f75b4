#pragma once

#include <cstddef>

/// Asks the system to use large memory pages for a block. This makes the first write to the block at least
/// twice as fast. Has no effect on blocks that are smaller than a large page.
void VoUseLargePages(void* block, std::size_t size);
