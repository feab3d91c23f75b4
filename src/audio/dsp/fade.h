#pragma once

#include <algorithm>

/// Leads from an old sound to a new one, which settles a little before it is heard.
class VoFade {
public:
    void Start() { left_ = kSettling + kLength; }
    void Stop() { left_ = 0; }
    /// Moves on by frames that have sounded.
    void Advance(int frames) { left_ -= frames; }

    /// Frames in which the old sound is still heard.
    int GetLeft() const { return left_; }
    /// The old sound's share in one of them, from 1 to 0.
    double GetOldShare(int frame) const {
        const double way = std::min(static_cast<double>(left_ - frame) / kLength, 1.0);
        return way * way * (3.0 - 2.0 * way);
    }

private:
    static constexpr int kSettling = 256;
    static constexpr int kLength = 256;

    int left_ = 0;
};
