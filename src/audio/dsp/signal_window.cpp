/*
 * Computes the samples of a window function, their sum and the sum of their squares. `Generate`
 * fills a local vector, optionally replaces its first half by the complement of the second, and
 * only then updates the members. `ComputeSample` throws for an unknown type, in which case the old
 * window remains.
 */
#include "audio/dsp/signal_window.h"

#include "audio/dsp/vector_ops.h"
#include "core/error/exception.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace {

constexpr const char* kWindowNames[] = {"Rectangular", "Hamming",  "Hann", "Cosine",
                                        "Lanczos",     "Bartlett", "Gauss"};

double ComputeSample(VoSignalWindowType type, int index, int length) {
    // Runs from 0 to 1, including both ends. A single sample counts as the middle, which avoids a
    // division by zero.
    const double position = length == 1 ? 0.5 : static_cast<double>(index) / (length - 1);
    const double fromMiddle = 2 * position - 1;
    switch (type) {
    case VoSignalWindowType::kRectangular:
        return 1;
    case VoSignalWindowType::kHamming:
        return 0.53836 - 0.46164 * std::cos(2 * std::numbers::pi * position);
    case VoSignalWindowType::kHann:
        return 0.5 - 0.5 * std::cos(2 * std::numbers::pi * position);
    case VoSignalWindowType::kCosine:
        return std::sin(std::numbers::pi * position);
    // Unlike the usual Lanczos window, this one has no factor pi in the argument of the sine. So it only
    // falls to 0.84 at its ends.
    case VoSignalWindowType::kLanczos:
        return fromMiddle == 0 ? 1 : std::sin(fromMiddle) / fromMiddle;
    // If the length is even, the two samples in the middle are both 1.
    case VoSignalWindowType::kBartlett: {
        const int fromEnd = std::min(index, length - 1 - index);
        // A length of 8 gives 0, 0.25, 0.5 and 1 up to the middle.
        return 2 * fromEnd + 2 == length ? 1 : 2.0 * fromEnd / length;
    }
    case VoSignalWindowType::kGauss:
        return std::exp(-0.5 * std::pow(fromMiddle / 0.4, 2));
    case VoSignalWindowType::kCount:
        break;
    }
    VoThrow("Unknown signal window type.");
}

} // namespace

VoNameTable VoGetNameTable(VoSignalWindowType) {
    return VoMakeNameTable<VoSignalWindowType>(kWindowNames);
}

void VoSignalWindow::Generate(int length, VoSignalWindowType type, bool complementary) {
    std::vector<float> samples(static_cast<std::size_t>(std::max(length, 0)));
    for (int i = 0; i < length; ++i)
        samples[i] = static_cast<float>(ComputeSample(type, i, length));
    // Makes samples that are half a length apart add up to 1. A Hamming window of length 5 then
    // starts with 0 and 0.46164 instead of 0.07672 and 0.53836. The loop writes only the first
    // half and reads only the second, so it can work in place.
    if (complementary)
        for (int i = 0; i < length / 2; ++i)
            samples[i] = 1 - samples[i + length / 2];
    samples_ = std::move(samples);
    type_ = type;
    sum_ = VoVectorSum(GetSamples(), GetLength());
    sumOfSquares_ = VoVectorSumOfSquares(GetSamples(), GetLength());
}
