#pragma once

#include <cstddef>

/// Asks the system to use large memory pages for a block. The first write to the block is then usually
/// several times as fast. It can be slower if the system must first move other data to free a large page. Has
/// no effect on blocks that are smaller than a large page.
void VoUseLargePages(void* block, std::size_t size);
