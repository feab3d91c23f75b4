/*
 * Computes sixteen waveform tables once and translates a fractional position into a blend of two
 * neighbors. The first call of `GetShape` constructs `Shapes`, which fills all tables, and later
 * calls only index them. Symmetric shapes can be computed for a quarter of the period and
 * mirrored, while the others are computed sample by sample. The displayed text also uses
 * `SplitPosition`, so it names the same two shapes that are blended.
 */
#include "audio/dsp/signal_shapes.h"

#include "core/random.h"
#include "core/rounding.h"
#include "core/text/formatter.h"

#include <cmath>
#include <cstdint>
#include <numbers>

namespace {

using Shape = VoSignalShapes::Shape;

constexpr int kLength = VoSignalShapes::kLength;
constexpr int kHalf = kLength / 2;
constexpr int kQuarter = kLength / 4;
constexpr double kAngleStep = 2.0 * std::numbers::pi / kLength;

// Has the same order as the tables in `Shapes`. Generators save their position as a number, so
// reordering would change saved sounds.
constexpr const char* kShapeNames[VoSignalShapes::kCount] = {
    "Exponencial",    "Triangle",     "Sine power 8",     "Sine power 4", "Sine square", "Sine", "Harmonics",
    "More harmonics", "Disharmonics", "Sine square root", "Sine 4-root",  "Rectangle",   "Saw",  "Full saw",
    "Noise",          "Mess"};

/// Fills the first quarter of a shape with the values of a function, and the other quarters with mirror
/// images.
template <class Function>
void FillQuarters(Shape& shape, Function value) {
    for (std::size_t i = 0; i < kQuarter; ++i) {
        const auto sample = static_cast<float>(value(static_cast<double>(i)));
        // With `i` = 0, the two lines set samples 0, 4095, 4096 and 8191. With `i` = 2047, they
        // set samples 2047, 2048, 6143 and 6144.
        shape[i] = shape[kHalf - 1 - i] = sample;
        shape[kHalf + i] = shape[kLength - 1 - i] = -sample;
    }
}

template <class Function>
void Fill(Shape& shape, Function value) {
    for (std::size_t i = 0; i < kLength; ++i)
        shape[i] = static_cast<float>(value(static_cast<double>(i)));
}

/// Fills a shape with a sine wave that is raised to a power but keeps its sign.
void FillSinePower(Shape& shape, double power) {
    // The function is only evaluated in the first quarter, where the sine isn't negative. So
    // fractional powers don't give NaN.
    FillQuarters(shape, [=](double i) { return std::pow(std::sin(kAngleStep * i), power); });
}

struct Shapes {
    std::array<Shape, VoSignalShapes::kCount> shapes;

    Shapes() {
        const auto partial = [](double i, double frequency) { return std::sin(kAngleStep * frequency * i); };
        const auto harmonics = [&](double i) {
            return 0.5 * partial(i, 1) + 0.3 * partial(i, 2) + 0.1 * partial(i, 4);
        };
        FillQuarters(shapes[0], [](double i) { return std::pow(i / kQuarter, 4); });
        FillQuarters(shapes[1], [](double i) { return i / kQuarter; });
        FillSinePower(shapes[2], 8);
        FillSinePower(shapes[3], 4);
        FillSinePower(shapes[4], 2);
        FillSinePower(shapes[VoSignalShapes::kSine], 1);
        Fill(shapes[6], harmonics);
        Fill(shapes[7],
             [&](double i) { return harmonics(i) + 0.05 * partial(i, 8) + 0.02 * partial(i, 16); });
        FillDisharmonics(shapes[8]);
        FillSinePower(shapes[9], 0.5);
        FillSinePower(shapes[10], 0.2);
        FillRectangle(shapes[11]);
        Fill(shapes[12], [](double i) { return 1.0 - i / kLength; });
        Fill(shapes[13], [](double i) { return 1.0 - i / kHalf; });
        VoRandom noise(0);
        Fill(shapes[14], [&](double) { return noise.NextFraction(); });
        std::uint32_t mess = 0;
        // Relies on `Fill` calling the function in index order, because each call advances `mess`,
        // which wraps at 32 bits. The values lie between 0 and 0.999999, and the first one is
        // 0.039906.
        Fill(shapes[15], [&](double) {
            const double value = ((mess ^ 3437039906U) % 1000000) * 1e-6;
            mess += 1111917978U;
            return value;
        });
    }

    /// Fills a shape with inharmonic partials. Fades both ends to 0, because these partials don't fit the
    /// period and would cause a jump.
    static void FillDisharmonics(Shape& shape) {
        constexpr int kFadeLength = 1024;
        Fill(shape, [](double i) {
            const auto partial = [=](double frequency) { return std::sin(kAngleStep * frequency * i); };
            // Is 0 at the first and the last sample. From sample 1023 to 7168 it is at least 1023,
            // so the fade factor is 1 there.
            const double nearestEnd = std::min(i, kLength - 1 - i);
            return (0.3 * partial(1.0) + 0.2 * (partial(1.1) + partial(1.2) + partial(1.3)) +
                    0.1 * partial(1.4)) *
                   std::min(nearestEnd / (kFadeLength - 1), 1.0);
        });
    }

    /// Fills a shape with a rectangular wave. Its edges are ramps of 32 samples, which prevents clicks.
    static void FillRectangle(Shape& shape) {
        constexpr int kEdgeLength = 32;
        // Mirroring makes the change from 1 to -1 two ramps long: samples 4064 to 4095 fall to 0,
        // and samples 4096 to 4127 continue to -1.
        FillQuarters(shape, [](double i) { return std::min(i / (kEdgeLength - 1), 1.0); });
    }
};

} // namespace

const VoSignalShapes::Shape& VoSignalShapes::GetShape(int index) {
    // Initialized only once, even if several threads arrive at the same time. The first call is
    // slow, because it fills 512 KB. `index` isn't checked and must be from 0 to 15.
    static const Shapes shapes;
    return shapes.shapes[index];
}

VoNameTable VoSignalShapes::GetShapeNames() {
    return kShapeNames;
}

VoSignalShapes::Blend VoSignalShapes::SplitPosition(double position) {
    // Position 15 gives shape 14 with fraction 1, so that `index + 1` is still a valid shape.
    if (position >= kCount - 1)
        return {kCount - 2, 1.0};
    // This form of the comparison also catches NaN.
    if (!(position > 0.0))
        return {0, 0.0};
    const int index = static_cast<int>(position);
    return {index, position - index};
}

VoString VoSignalShapePositionText(double position) {
    const auto [index, fraction] = VoSignalShapes::SplitPosition(position);
    // Rounding can reach either end: position 4.996 gives 100%, so the text is just "Sine".
    const int percents = VoRound<int>(fraction * 100.0);
    const VoString first = VoGetNameAt(kShapeNames, index);
    const VoString second = VoGetNameAt(kShapeNames, index + 1);
    if (percents == 0)
        return first;
    if (percents == 100)
        return second;
    return VoFormat("{0}% {1}, {2}% {3}", 100 - percents, first, percents, second);
}
