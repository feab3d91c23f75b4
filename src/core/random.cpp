#include "core/random.h"

#include <atomic>
#include <chrono>

namespace {

std::atomic<std::uint32_t> sharedState = [] {
    const auto now = std::chrono::steady_clock::now().time_since_epoch();
    return static_cast<std::uint32_t>(std::chrono::duration_cast<std::chrono::milliseconds>(now).count());
}();

} // namespace

VoSharedRandom::VoSharedRandom() : VoRandom(sharedState.load(std::memory_order_relaxed)) {}

VoSharedRandom::~VoSharedRandom() {
    sharedState.store(state_, std::memory_order_relaxed);
}
