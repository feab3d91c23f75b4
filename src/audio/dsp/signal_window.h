#pragma once

#include "data/values/names.h"

#include <vector>

/// The window functions for spectral analysis. A smoother window has lower side lobes, but a wider main lobe.
enum class VoSignalWindowType { kRectangular, kHamming, kHann, kCosine, kLanczos, kBartlett, kGauss, kCount };
/// Returns the names of the window functions for the user interface.
VoNameTable VoGetNameTable(VoSignalWindowType);

/// The samples of a window function, with their sums, which are needed to normalize a spectrum.
class VoSignalWindow {
public:
    VoSignalWindow(int length, VoSignalWindowType type) { Generate(length, type, false); }

    /// Computes the samples of the window. For an unknown type, throws "Unknown signal window type." and
    /// changes nothing.
    ///
    /// With `complementary`, the first half is 1 minus the second half, so that frames that overlap by half
    /// add up to the original signal.
    void Generate(int length, VoSignalWindowType type, bool complementary);

    const float* GetSamples() const { return samples_.data(); }
    int GetLength() const { return static_cast<int>(samples_.size()); }
    VoSignalWindowType GetType() const { return type_; }
    /// Returns the sum of the samples. The magnitude of a tone in the spectrum is proportional to this sum.
    float GetSum() const { return sum_; }
    /// Returns the sum of the squared samples. The power of noise in the spectrum is proportional to this
    /// sum.
    float GetSumOfSquares() const { return sumOfSquares_; }

private:
    std::vector<float> samples_;
    VoSignalWindowType type_ = VoSignalWindowType::kRectangular;
    float sum_ = 0;
    float sumOfSquares_ = 0;
};
