#include "platform/free_memory.h"

#include <fstream>
#include <limits>
#include <string>

namespace {

void SkipLine(std::ifstream& file) {
    file.ignore(std::numeric_limits<std::streamsize>::max(), '\n');
}

} // namespace

bool VoHasFreeMemory(std::int64_t size) {
    std::string name, type;
    std::int64_t kilobytes = 0, swapSize = 0, usedSwap = 0;
    std::ifstream memory("/proc/meminfo");
    while (memory >> name >> kilobytes && name != "MemAvailable:")
        SkipLine(memory);
    if (!memory)
        return true;
    // Ignores zram, which is swap space in compressed memory. Sound can hardly be compressed, so zram
    // provides no space for it.
    std::ifstream swaps("/proc/swaps");
    for (SkipLine(swaps); swaps >> name >> type >> swapSize >> usedSwap; SkipLine(swaps))
        if (!name.starts_with("/dev/zram"))
            kilobytes += swapSize - usedSwap;
    return size / 1024 <= kilobytes;
}
