/*
 * Runs vector functions on whole arrays and compares the results with formulas for single samples.
 * A table pairs each call with its formula, and one test goes through all entries with several
 * counts and alignments, in place and with separate outputs. The comparison is exact and covers
 * the memory around the arrays, so it finds rounding differences as well as stray writes.
 * Functions that reduce an array to one value have their own test.
 */
#include "audio/dsp/vector_ops.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <functional>
#include <limits>

namespace {

// Not a multiple of 4 or 16, so a function that works in groups of such sizes has samples left
// over at the end.
constexpr int kMaxCount = 37;

/// The arrays that are passed to a function: two outputs and three inputs. Each array is in the middle of a
/// larger one, so that the test finds out whether the function writes outside the array.
struct Arrays {
    // The arrays begin 4 to 7 floats into their memory and end at float 44 of 49 at the latest,
    // which leaves at least 4 floats before and 5 after them. Neighbouring arrays get different
    // alignments.
    explicit Arrays(int offset) {
        for (std::size_t array = 0; array < memory.size(); ++array)
            for (std::size_t i = 0; i < memory[array].size(); ++i)
                memory[array][i] = std::sin(static_cast<float>(1 + array * 100 + i));
        for (std::size_t array = 0; array < memory.size(); ++array)
            data[array] = memory[array].data() + 4 + (offset + array) % 4;
    }

    std::array<std::array<float, kMaxCount + 12>, 5> memory;
    // Points into `memory` of the same object. A copy of the struct keeps pointers to the
    // original's memory until they are set anew.
    std::array<float*, 5> data;
};

/// One sample of each array.
struct Frame {
    // Before the formula runs, the outputs hold the old values of the arrays, which the adding
    // functions need.
    float out0, out1, a, b, envelope;
};

/// A function to test.
struct Kernel {
    const char* name;
    std::function<void(float* out0, float* out1, const float* a, const float* b, const float* env, int count)>
        run;
    std::function<void(Frame&)> expected; ///< writes the expected outputs for one frame
};

// The formulas must round like the functions, so the order of the operations matters. In the
// panning entries, volume 2 and pan -0.5 split the right channel: of its gain of 2, half goes to
// the left and half stays, which gives 2 * a + b and b.
const Kernel kKernels[] = {
    {"Scale", [](auto o, auto, auto a, auto, auto, int n) { VoVectorScale(o, a, n, 0.7f); },
     [](Frame& f) { f.out0 = f.a * 0.7f; }},
    {"ScaleAdd", [](auto o, auto, auto a, auto, auto, int n) { VoVectorScaleAdd(o, a, n, 0.7f); },
     [](Frame& f) { f.out0 += f.a * 0.7f; }},
    {"ScaleInPlace", [](auto o, auto, auto, auto, auto, int n) { VoVectorScaleInPlace(o, n, 0.7f); },
     [](Frame& f) { f.out0 *= 0.7f; }},
    {"ScaleToTwo", [](auto o, auto p, auto a, auto, auto, int n) { VoVectorScaleToTwo(o, p, a, n, 0.7f); },
     [](Frame& f) { f.out0 = f.out1 = f.a * 0.7f; }},
    {"ScaleAddToTwo",
     [](auto o, auto p, auto a, auto, auto, int n) { VoVectorScaleAddToTwo(o, p, a, n, 0.7f); },
     [](Frame& f) { f.out0 += f.a * 0.7f, f.out1 += f.a * 0.7f; }},
    {"Multiply", [](auto o, auto, auto a, auto b, auto, int n) { VoVectorMultiply(o, a, b, n); },
     [](Frame& f) { f.out0 = f.a * f.b; }},
    {"ScaleByEnvelope",
     [](auto o, auto, auto a, auto, auto e, int n) { VoVectorScaleByEnvelope(o, a, e, n, 0.7f); },
     [](Frame& f) { f.out0 = f.a * f.envelope * 0.7f; }},
    {"ScaleByEnvelopeAdd",
     [](auto o, auto, auto a, auto, auto e, int n) { VoVectorScaleByEnvelopeAdd(o, a, e, n, 0.7f); },
     [](Frame& f) { f.out0 += f.a * f.envelope * 0.7f; }},
    {"ScaleByEnvelopeToTwo",
     [](auto o, auto p, auto a, auto, auto e, int n) { VoVectorScaleByEnvelopeToTwo(o, p, a, e, n, 0.7f); },
     [](Frame& f) { f.out0 = f.out1 = f.a * f.envelope * 0.7f; }},
    {"ScaleByEnvelopeAddToTwo",
     [](auto o, auto p, auto a, auto, auto e, int n) {
         VoVectorScaleByEnvelopeAddToTwo(o, p, a, e, n, 0.7f);
     },
     [](Frame& f) { f.out0 += f.a * f.envelope * 0.7f, f.out1 += f.a * f.envelope * 0.7f; }},
    {"PanStereo to the left",
     [](auto o, auto p, auto a, auto b, auto, int n) { VoVectorPanStereo(o, p, a, b, n, 2, -0.5f); },
     [](Frame& f) { f.out0 = 2 * f.a + f.b, f.out1 = f.b; }},
    {"PanStereo to the right",
     [](auto o, auto p, auto a, auto b, auto, int n) { VoVectorPanStereo(o, p, a, b, n, 2, 0.25f); },
     [](Frame& f) { f.out0 = 1.5f * f.a, f.out1 = 0.5f * f.a + 2 * f.b; }},
    {"PanStereoAdd",
     [](auto o, auto p, auto a, auto b, auto, int n) { VoVectorPanStereoAdd(o, p, a, b, n, 2, -0.5f); },
     [](Frame& f) { f.out0 += 2 * f.a + f.b, f.out1 += f.b; }},
    {"PanStereoByEnvelope",
     [](auto o, auto p, auto a, auto b, auto e, int n) {
         VoVectorPanStereoByEnvelope(o, p, a, b, e, n, 2, -0.5f);
     },
     [](Frame& f) { f.out0 = 2 * (f.a * f.envelope) + f.b * f.envelope, f.out1 = f.b * f.envelope; }},
    {"PanStereoByEnvelopeAdd",
     [](auto o, auto p, auto a, auto b, auto e, int n) {
         // The formula sums both inputs before it adds them to the old output; adding one after
         // the other could round differently.
         VoVectorPanStereoByEnvelopeAdd(o, p, a, b, e, n, 2, -0.5f);
     },
     [](Frame& f) { f.out0 += 2 * (f.a * f.envelope) + f.b * f.envelope, f.out1 += f.b * f.envelope; }},
    {"CrossFade",
     [](auto o, auto, auto a, auto b, auto, int n) { VoVectorCrossFade(o, a, 0.25f, b, 0.75f, n); },
     [](Frame& f) { f.out0 = f.a * 0.25f + f.b * 0.75f; }},
};

/// Compares the output of a function with the expected values. With `inPlace`, the outputs are the same
/// arrays as the inputs.
void TestKernel(const Kernel& kernel, int count, int offset, bool inPlace) {
    SCOPED_TRACE(testing::Message() << kernel.name << ", count " << count << ", offset " << offset
                                    << (inPlace ? ", in place" : ""));
    Arrays actual(offset);
    const int a = inPlace ? 0 : 2;
    const int b = inPlace ? 1 : 3;
    // Must be copied before the function runs, since the formula takes its inputs from here.
    Arrays expected = actual;
    // The copied pointers still refer to `actual`. Each is moved to the same position in the
    // memory of `expected`; otherwise, the formula would write into the arrays under test.
    for (std::size_t array = 0; array < expected.data.size(); ++array)
        expected.data[array] =
            expected.memory[array].data() + (actual.data[array] - actual.memory[array].data());
    for (int i = 0; i < count; ++i) {
        // Reads the whole frame before anything is written. In place, out0 and a are the same
        // element, and panning to the right needs the old a for both outputs.
        Frame frame{expected.data[0][i], expected.data[1][i], expected.data[a][i], expected.data[b][i],
                    expected.data[4][i]};
        kernel.expected(frame);
        expected.data[0][i] = frame.out0;
        expected.data[1][i] = frame.out1;
    }
    kernel.run(actual.data[0], actual.data[1], actual.data[a], actual.data[b], actual.data[4], count);
    // Includes the inputs and the floats around the arrays. For counts of 0 and -1, nothing at all
    // may have changed.
    for (std::size_t array = 0; array < expected.memory.size(); ++array)
        EXPECT_EQ(actual.memory[array], expected.memory[array]) << "array " << array;
}

} // namespace

TEST(VectorOps, ResultsDoNotDependOnCountOrAlignment) {
    for (const Kernel& kernel : kKernels)
        for (int count : {-1, 0, 1, 3, 4, 15, 16, 17, kMaxCount})
            for (int offset = 0; offset < 4; ++offset)
                for (bool inPlace : {false, true})
                    TestKernel(kernel, count, offset, inPlace);
}

TEST(VectorOps, ReductionsIncludeEverySample) {
    constexpr float kNaN = std::numeric_limits<float>::quiet_NaN();
    std::array<float, kMaxCount> data;
    for (int count : {0, 1, 4, 15, 16, 17, 33, kMaxCount}) {
        SCOPED_TRACE(count);
        // Sums of 0.5 and 0.25 are exact in a float at these counts, so the order of the additions
        // does not matter.
        data.fill(0.5f);
        EXPECT_EQ(VoVectorSum(data.data(), count), 0.5f * static_cast<float>(count));
        EXPECT_EQ(VoVectorSumOfSquares(data.data(), count), 0.25f * static_cast<float>(count));
        // Puts the loud sample at every position in turn, so that a skipped one is noticed.
        for (int loud = 0; loud < count; ++loud) {
            data.fill(-0.5f);
            data[loud] = -3;
            EXPECT_EQ(VoVectorPeak(data.data(), count), 3);
            // The maximum does not go below 0 even if all samples are negative, while the peak
            // takes magnitudes.
            EXPECT_EQ(VoVectorMaximum(data.data(), count), 0);
            data[loud] = 3;
            EXPECT_EQ(VoVectorMaximum(data.data(), count), 3);
            data[loud] = kNaN;
            // NaN must be ignored: the peak is that of the other samples, or 0 if there are none.
            EXPECT_EQ(VoVectorPeak(data.data(), count), count > 1 ? 0.5f : 0);
        }
    }
}
