#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>

/// Where a pipe ends whose sender may bring nothing for long, or never stop. What the sender had to keep back because nobody
/// read still comes.
///
/// Another program may first collect a sound and then hand it on faster than anybody records. That is read to its end; but who
/// has brought more than there was time for isn't such a program.
class VoPipeEnd {
public:
    /// From when on nobody waits for more. Other threads and signals may change the answer.
    explicit VoPipeEnd(bool (*isOver)()) : isOver_(isOver) {}

    /// How many bytes a recorder brings in a second.
    void SetPace(std::int64_t bytes) { pace_ = bytes; }
    bool IsReached() const { return isOver_() && patience_ <= Clock::duration::zero(); }

    void Wait(std::chrono::nanoseconds time);
    void Take(std::size_t bytes);

private:
    using Clock = std::chrono::steady_clock;
    using Seconds = std::chrono::duration<double>;

    bool BringsWhatWasCollected() const;

    bool (*isOver_)();
    std::int64_t pace_ = 0;
    Clock::time_point start_ = Clock::now(), over_ = start_;    ///< nobody records later
    Clock::duration patience_ = std::chrono::milliseconds(500); ///< when it is over
    Seconds taken_{};                                           ///< as long as recording it took
    Seconds lead_{};                                            ///< over a recorder, as far as it counts
};
