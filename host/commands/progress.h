#pragma once

#include <chrono>
#include <cstdint>
#include <optional>

/// Shows on a terminal how far long work is and how long it will take, on one line that goes at the end. Work of less
/// than a second shows nothing, and neither does any elsewhere.
class VoProgress {
public:
    /// `all` is nothing where nobody knows how much there is to do. Both count frames of a sound.
    VoProgress(std::optional<std::int64_t> all, int sampleRate);
    ~VoProgress();
    VoProgress(const VoProgress&) = delete;
    VoProgress& operator=(const VoProgress&) = delete;

    void Add(std::int64_t frames);

private:
    using Clock = std::chrono::steady_clock;

    const std::optional<std::int64_t> all_;
    const int sampleRate_;
    const bool isSeen_;
    const Clock::time_point start_ = Clock::now();
    Clock::time_point next_ = start_ + std::chrono::seconds(1);
    std::int64_t done_ = 0;
    bool isOpen_ = false;
};
