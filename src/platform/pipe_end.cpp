#include "platform/pipe_end.h"

#include <algorithm>

bool VoPipeEnd::BringsWhatWasCollected() const {
    constexpr Seconds kMore(10); // an effect may have sounded on behind the end
    return lead_ > Seconds::zero() && taken_ < over_ - start_ + kMore;
}

void VoPipeEnd::Wait(std::chrono::nanoseconds time) {
    constexpr std::chrono::milliseconds kLeast(1); // or who sends so much that nobody waits would never end
    constexpr Seconds kFurthest(-1);               // behind, or who has waited for hours would never catch up
    if (!isOver_())
        over_ = Clock::now();
    else if (!BringsWhatWasCollected())
        patience_ -= std::max<Clock::duration>(time, kLeast);
    lead_ = std::max<Seconds>(lead_ - time, kFurthest);
}

void VoPipeEnd::Take(std::size_t bytes) {
    constexpr Seconds kMost(10); // so long its sender may be busy in between
    if (pace_ <= 0)
        return;
    const Seconds sound(static_cast<double>(bytes) / static_cast<double>(pace_));
    taken_ += sound;
    lead_ = std::min(lead_ + sound / 2, kMost);
}
