#pragma once

/// Reads a sound between two samples by the Catmull-Rom curve through its neighbours: how everything is read
/// that isn't played at its own rate.
class VoCubic {
public:
    /// `t` is 0 at the first of the two samples and 1 at the second.
    explicit VoCubic(double t)
        : first_(((Pair{-0.5, 1.5} * t + Pair{1, -2.5}) * t + Pair{-0.5, 0}) * t + Pair{0, 1}),
          second_(((Pair{-1.5, 0.5} * t + Pair{2, -0.5}) * t + Pair{0.5, 0}) * t) {}

    /// `first` points to the first of the two samples; the one before it and the one after the second count
    /// too.
    float Read(const float* first) const {
        const Pair sum = first_ * Pair{first[-1], first[0]} + second_ * Pair{first[1], first[2]};
        return static_cast<float>(sum[0] + sum[1]);
    }

private:
    using Pair = double __attribute__((vector_size(16)));

    Pair first_, second_; ///< what each of the four samples counts
};
