/*
 * Replaces the system's memory and swap files with fixed texts and checks which amounts then count
 * as free.
 */
#include "platform/free_memory.h"
#include "support/fake_free_memory.h"

#include <gtest/gtest.h>

TEST(FreeMemory, IncludesSwapSpaceOnDisks) {
    const std::string memory =
                          "MemTotal: 8000 kB\nMemFree: 20 kB\nMemAvailable: 1000 kB\nSwapFree: 9000 kB\n",
                      header = "Filename Type Size Used Priority\n",
                      zram = "/dev/zram0 partition 5000 0 100\n", disk = "/dev/sda2 partition 4000 1000 -2\n";
    // The last row expects 1000 kB available plus 4000 - 1000 kB unused on the disk. The 5000 kB
    // in zram don't count, and neither does the total in SwapFree.
    const struct {
        std::string memory, swaps;
        std::int64_t kilobytes;
    } cases[] = {{memory, "", 1000},
                 {memory, header, 1000},
                 {memory, header + zram, 1000},
                 {memory, header + zram + disk, 4000}};
    for (const auto& [memoryFile, swapFile, kilobytes] : cases) {
        const FakeFreeMemory fake(memoryFile, swapFile);
        if (!fake.IsMounted())
            GTEST_SKIP() << "only the root user can replace /proc/meminfo";
        EXPECT_TRUE(VoHasFreeMemory(kilobytes * 1024)) << swapFile;
        EXPECT_FALSE(VoHasFreeMemory((kilobytes + 1) * 1024)) << swapFile;
    }
    // Without MemAvailable, the free amount is unknown, and even a request for 1 TiB must be
    // accepted.
    const FakeFreeMemory unknown("MemTotal: 8000 kB\nMemFree: 20 kB\n", header);
    EXPECT_TRUE(VoHasFreeMemory(std::int64_t{1} << 40));
}
