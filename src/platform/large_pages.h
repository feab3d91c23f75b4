#pragma once

#include <cstddef>

/// Asks the system to use large memory pages for a block. The first write to the block then is usually
/// several times as fast, but sometimes slower. Has no effect on blocks that are smaller than a large page.
void VoUseLargePages(void* block, std::size_t size);
