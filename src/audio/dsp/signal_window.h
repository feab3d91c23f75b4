#pragma once

#include "data/values/names.h"

#include <vector>

/// How a frame of sound rises and falls before its spectrum is taken. The gentler the ends, the less a loud
/// tone covers softer ones beside it, and the wider it gets itself.
enum class VoSignalWindowType { kRectangular, kHamming, kHann, kCosine, kLanczos, kBartlett, kGauss, kCount };
/// As the analyser shows them.
VoNameTable VoNamesOf(VoSignalWindowType);

/// The factors for one frame, with the sums that level its spectrum.
class VoSignalWindow {
public:
    VoSignalWindow(int length, VoSignalWindowType type) { Generate(length, type, false); }

    /// With `complementary`, the first half is what the second half lacks to 1, so that frames that overlap
    /// by half add up to the signal. An unknown type raises "Unknown signal window type." and changes
    /// nothing.
    void Generate(int length, VoSignalWindowType type, bool complementary);

    const float* GetSamples() const { return samples_.data(); }
    int GetLength() const { return static_cast<int>(samples_.size()); }
    VoSignalWindowType GetType() const { return type_; }
    /// By how much the window raises a steady tone's bin, and by how much the power of noise.
    float GetSum() const { return sum_; }
    float GetSumOfSquares() const { return sumOfSquares_; }

private:
    std::vector<float> samples_;
    VoSignalWindowType type_ = VoSignalWindowType::kRectangular;
    float sum_ = 0;
    float sumOfSquares_ = 0;
};
