/*
 * Hands out consecutive stretches of one sequence of random numbers, which starts from the
 * milliseconds of the steady clock.
 */
#include "core/random.h"

#include <atomic>
#include <chrono>

namespace {

std::atomic<VoRandom> sharedRandom = [] {
    const auto now = std::chrono::steady_clock::now().time_since_epoch();
    return VoRandom(
        static_cast<std::uint32_t>(std::chrono::duration_cast<std::chrono::milliseconds>(now).count()));
}();

} // namespace

VoRandom VoTakeSharedRandom(std::uint32_t count) {
    VoRandom first = sharedRandom, next = first;
    do {
        next = first;
        // A failed exchange reloads `first`, so the skip starts again from it.
        next.Skip(count);
    } while (!sharedRandom.compare_exchange_weak(first, next));
    return first;
}
