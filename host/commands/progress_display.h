#pragma once

#include <chrono>
#include <cstdint>
#include <optional>

/// A line on the terminal that shows the progress of a command and the remaining time. It appears after one
/// second and is erased at the end. Without a terminal or in the background, nothing is printed.
class VoProgressDisplay {
public:
    /// `totalFrames` is the length of the sound. If it is unknown, only the length of the completed sound is
    /// shown.
    VoProgressDisplay(std::optional<std::int64_t> totalFrames, int sampleRate);
    ~VoProgressDisplay();
    VoProgressDisplay(const VoProgressDisplay&) = delete;
    VoProgressDisplay& operator=(const VoProgressDisplay&) = delete;

    void AddCompletedFrames(std::int64_t frames);

private:
    using Clock = std::chrono::steady_clock;

    const std::optional<std::int64_t> totalFrames_;
    const int sampleRate_;
    const bool isEnabled_;
    const Clock::time_point start_ = Clock::now();
    Clock::time_point nextUpdate_ = start_ + std::chrono::seconds(1);
    std::int64_t completedFrames_ = 0;
    bool hasPrinted_ = false;
};
