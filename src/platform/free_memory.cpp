#include "platform/free_memory.h"

#include <fstream>
#include <limits>
#include <string>

bool VoHasFreeMemory(std::size_t size) {
    constexpr std::size_t kAlwaysFree = 32 << 20; // so that small blocks cost no time
    if (size <= kAlwaysFree)
        return true;
    std::ifstream file("/proc/meminfo");
    std::size_t kilobytes = 0, value = 0;
    for (std::string name; file >> name >> value; file.ignore(std::numeric_limits<int>::max(), '\n'))
        if (name == "MemAvailable:" || name == "SwapFree:")
            kilobytes += value;
    return kilobytes == 0 || size / 1024 <= kilobytes;
}
