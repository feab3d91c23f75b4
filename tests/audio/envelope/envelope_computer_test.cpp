/*
 * Compares envelope curves with values worked out by hand, or with a second reading of the same
 * curve. A test fills a `VoEnvelopeData` with points, builds a `VoEnvelopeComputer` from it and
 * reads the curve at single positions, in blocks or in place. A computer keeps the curve it was
 * built with, so tests go on to change the same data and build a second computer for comparison.
 * Settings of the data, such as the ranges and scaling, must therefore be in place before the
 * computer is built.
 */
#include "audio/envelope/envelope_computer.h"
#include "core/error/exception.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <random>

namespace {

using Type = VoEnvelopeType;

// Both axes keep their default range from 0 to 1, so a test that uses larger values has to widen
// the range before it builds a computer.
VoEnvelopeData MakeCurve(std::initializer_list<VoEnvelopePoint> points) {
    return {.points = points};
}

/// Creates an envelope with a single segment from (2, 1) to (6, 3).
VoEnvelopeComputer MakeSegment(Type type, double c, double cx = 0.0) {
    // The type and curvature belong to the first point because a point describes the segment that
    // starts at it. The ranges are wider than the segment, which leaves room to read the curve on
    // both sides of it.
    VoEnvelopeData data = MakeCurve({{.x = 2.0, .y = 1.0, .cx = cx, .c = c, .type = type}, {6.0, 3.0}});
    data.xMax = 10.0;
    data.yMax = 4.0;
    return VoEnvelopeComputer(data);
}

// Samples 10001 evenly spaced positions, including both ends. Using the magnitude also finds
// curves that swing below zero.
double FindMaxMagnitude(const VoEnvelopeComputer& computer, double from, double to) {
    double largest = 0.0;
    for (int i = 0; i <= 10000; ++i)
        largest = std::max(largest, std::abs(computer.ValueAt(std::lerp(from, to, i / 10000.0))));
    return largest;
}

} // namespace

TEST(EnvelopeComputer, EverySegmentTypeHasExpectedValues) {
    // With t = (x - 2) / 4, the results are 1 + 2 * f(t). For `kMode1` with c = 1, f is t², so x =
    // 3 gives 1 + 2 / 16 = 1.125. For `kMode2` with c = 0.5, f is the mean of t and t⁴, and a
    // negative c gives the same curve turned by 180 degrees. For `kMode3`, the exponent is
    // exp(3c), which is 2 here and makes f a quarter of a circle. For `kFree1`, (cx, c) places the
    // control point of a quadratic Bezier curve, here in the lower right corner.
    const struct {
        Type type;
        double c, cx;
        double at3, at4, at5;
    } cases[] = {
        {Type::kMode1, 0.0, 0.0, 1.5, 2.0, 2.5},
        {Type::kMode1, 1.0, 0.0, 1.125, 1.5, 2.125},
        {Type::kMode2, 0.5, 0.0, 1.25390625, 1.5625, 2.06640625},
        {Type::kMode2, -0.5, 0.0, 1.93359375, 2.4375, 2.74609375},
        {Type::kMode3, std::log(2.0) / 3.0, 0.0, 3.0 - 2.0 * std::sqrt(15.0 / 16.0),
         3.0 - 2.0 * std::sqrt(0.75), 3.0 - 2.0 * std::sqrt(7.0 / 16.0)},
        {Type::kFree1, 0.0, 0.0, 1.5, 2.0, 2.5},
        {Type::kFree1, -1.0, 1.0, 1.0 + 2.0 * std::pow(1.0 - std::sqrt(0.75), 2.0),
         1.0 + 2.0 * std::pow(1.0 - std::sqrt(0.5), 2.0), 1.5},
    };
    for (const auto& [type, c, cx, at3, at4, at5] : cases) {
        const VoEnvelopeComputer computer = MakeSegment(type, c, cx);
        EXPECT_NEAR(computer.ValueAt(3.0), at3, 1e-12) << static_cast<int>(type) << " " << c;
        EXPECT_NEAR(computer.ValueAt(4.0), at4, 1e-12) << static_cast<int>(type) << " " << c;
        EXPECT_NEAR(computer.ValueAt(5.0), at5, 1e-12) << static_cast<int>(type) << " " << c;
        // Outside the points, the curve holds the value of the nearest one. The comparison is
        // exact because the ends must not pick up rounding errors from the formula of the segment.
        EXPECT_EQ(computer.ValueAt(-5.0), 1.0);
        EXPECT_EQ(computer.ValueAt(2.0), 1.0);
        EXPECT_EQ(computer.ValueAt(6.0), 3.0);
        EXPECT_EQ(computer.ValueAt(100.0), 3.0);
    }
}

// Without points, the value is the middle of the y range, (0 + 3) / 2 = 1.5. A single point gives
// its own y everywhere. Even if that y is 0, the start of silence is reported as infinity.
TEST(EnvelopeComputer, IsConstantWithFewerThanTwoPoints) {
    VoEnvelopeData data;
    data.yMax = 3.0;
    EXPECT_EQ(VoEnvelopeComputer(data).ValueAt(0.5), 1.5);
    data.points.push_back({0.2, 0.0});
    EXPECT_EQ(VoEnvelopeComputer(data).ValueAt(0.9), 0.0);
    EXPECT_EQ(VoEnvelopeComputer(data).GetSilentFrom(), std::numeric_limits<double>::infinity());
}

TEST(EnvelopeComputer, FindsTheStartOfSilence) {
    const double never = std::numeric_limits<double>::infinity();
    // The curve reaches 0 at x = 1 and stays there, so silence starts at the third point and not
    // at the last one.
    VoEnvelopeData data = MakeCurve({{0.0, 1.0}, {0.5, 1.0}, {1.0, 0.0}, {2.0, 0.0}});
    data.xMax = 2.0;
    EXPECT_EQ(VoEnvelopeComputer(data).GetSilentFrom(), 1.0);
    // The nearer neighbor is 0.5 away. Rounding can take up to half of this distance, and
    // `smoothX1` = 0.5 uses half of that again, so the corner ends at 1 + 0.125.
    data.points[2].smoothX1 = 0.5; // the rounded corner ends at 1.125
    EXPECT_DOUBLE_EQ(VoEnvelopeComputer(data).GetSilentFrom(), 1.125);
    data.points[2].smoothX1 = 0.0;
    // The smooth curve drops below 0 between the last two points, but only the points are checked.
    data.points[2].type = Type::kSmooth1;
    EXPECT_EQ(VoEnvelopeComputer(data).GetSilentFrom(), 1.0);
    // A last point above 0 holds its value forever, so the curve has no final silence.
    data.points[3].y = 0.2;
    EXPECT_EQ(VoEnvelopeComputer(data).GetSilentFrom(), never);
}

// A smooth segment takes over the slope of the straight segments beside it. The first one rises by
// 0.5 within 0.25, which gives a slope of 2, and the last one falls equally fast.
TEST(EnvelopeComputer, SmoothSegmentsContinueNeighboringSlopes) {
    const VoEnvelopeComputer one(
        MakeCurve({{0.0, 0.0}, {.x = 0.25, .y = 0.5, .type = Type::kSmooth1}, {0.75, 0.5}, {1.0, 0.0}}));
    // The central difference spans both sides of a point, so the result is only right if the
    // slopes on both sides agree.
    const auto slope = [](const VoEnvelopeComputer& computer, double x) {
        return (computer.ValueAt(x + 1e-6) - computer.ValueAt(x - 1e-6)) / 2e-6;
    };
    EXPECT_NEAR(slope(one, 0.25), 2.0, 1e-4);
    EXPECT_NEAR(slope(one, 0.75), -2.0, 1e-4);
    const VoEnvelopeComputer two(MakeCurve({{0.0, 0.0},
                                            {.x = 0.25, .y = 0.5, .type = Type::kSmooth1},
                                            {.x = 0.5, .y = 0.25, .type = Type::kSmooth1},
                                            {0.75, 0.5},
                                            {1.0, 0.0}}));
    // Two smooth segments have no given slope where they meet. The neighbors of this point are
    // equally high, so the slope there is 0.
    EXPECT_NEAR(slope(two, 0.5), 0.0, 1e-4);
    EXPECT_NEAR(slope(two, 0.75), -2.0, 1e-4);
}

// An arc of `kMode3` with an exponent above 1 is vertical at its very end, so there is no finite
// slope to continue. The expected slope is instead measured over the last 1e-10 of the segment,
// which gives about 56. The factor 2 comes from the segment being only 0.5 wide.
TEST(EnvelopeComputer, SmoothSegmentContinuesAnArc) {
    const double power = std::exp(3.0 * 0.05);
    const double slope = 2.0 * std::pow(1.0 - std::pow(1.0 - 1e-10, power), 1.0 / power) / 1e-10;
    VoEnvelopeData data = MakeCurve({{.x = 0.0, .y = 0.0, .c = 0.05, .type = Type::kMode3},
                                     {.x = 0.5, .y = 1.0, .type = Type::kSmooth1},
                                     {1.0, 1.0}});
    // The result is about 4.5, which the default range would cut off at 1.
    data.yMax = 10.0;
    // In the middle of a cubic curve between two equal values, a start slope contributes an eighth
    // of slope times width. The end slope contributes nothing here because it is 0 at the last
    // point.
    EXPECT_NEAR(VoEnvelopeComputer(data).ValueAt(0.75), 1.0 + slope * 0.5 / 8.0, 1e-4);
}

// After the last point, the curve stays at 0.9 although `smoothX2` asks for a rounded corner
// there. Rounding would mix in the rising segment and pull the value below 0.9. This must hold for
// each length from 1 to 99 frames.
TEST(EnvelopeComputer, DoesNotRoundCornersOfConstantCurves) {
    for (int frames = 1; frames < 100; ++frames) {
        VoEnvelopeData data =
            MakeCurve({{.x = 0.0, .y = 0.0, .c = -0.67, .type = Type::kMode1},
                       {.x = 1.0, .y = 0.9, .flags = kVoPointProportional, .smoothX2 = 0.5}});
        data.ScaleX(frames);
        EXPECT_NEAR(VoEnvelopeComputer(data).ValueAt(1.1 * frames), 0.9, 1e-12) << frames;
    }
}

TEST(EnvelopeComputer, RoundsCorners) {
    VoEnvelopeData data = MakeCurve({{0.0, 0.0}, {0.5, 1.0}, {1.0, 0.0}});
    // A rounded area this narrow is ignored, so the corner keeps its exact height.
    data.points[1].smoothX1 = 0.00001 / 2;
    EXPECT_EQ(VoEnvelopeComputer(data).ValueAt(0.5), 1.0);
    // The curve now rounds the corner from x = 0.375 to x = 0.625.
    data.points[1].smoothX1 = 0.5;
    const VoEnvelopeComputer round(data);
    // The corner is a parabola from (0.375, 0.75) to (0.625, 0.75) with its control point at (0.5,
    // 1). In the middle this gives 0.75 / 4 + 1 / 2 + 0.75 / 4 = 0.875. At 0.3 the straight line
    // is unchanged.
    EXPECT_DOUBLE_EQ(round.ValueAt(0.375), 0.75);
    EXPECT_DOUBLE_EQ(round.ValueAt(0.5), 0.875);
    EXPECT_DOUBLE_EQ(round.ValueAt(0.3), 0.6);
    // Without flags, each side has its own size. The area now runs from 0.375 to 0.5 + 0.25 * 0.25
    // = 0.5625.
    data.points[1].flags = 0;
    data.points[1].smoothX2 = 0.25; // the two types only differ if the rounded area isn't symmetric
    data.points[1].smoothingType = VoEnvelopeSmoothingType::kMode2;
    // This is the middle of the area, and `kMode2` uses the position within the area directly as
    // the curve parameter: 0.75 / 4 + 1 / 2 + 0.875 / 4 = 0.90625. A Bezier curve with the same
    // control points would reach this height only at x = 0.484375.
    EXPECT_DOUBLE_EQ(VoEnvelopeComputer(data).ValueAt(0.46875), 0.90625);
}

// The same curve is built once with a length of 1 and once with 28.8 million frames. It mixes the
// segment types with rounded corners and a very short first segment, where limits in absolute
// units instead of relative ones would show up.
TEST(EnvelopeComputer, DoesNotDependOnTheLengthOfTheSound) {
    VoEnvelopeData data =
        MakeCurve({{.x = 0.0, .y = 0.0, .c = 0.7, .type = Type::kMode2},
                   {.x = 0.0001, .y = 1.0, .type = Type::kMode1},
                   {.x = 0.2, .y = 0.2, .smoothX1 = 0.5, .type = Type::kMode2},
                   {.x = 0.4, .y = 1.0, .c = 0.5, .type = Type::kMode3},
                   {.x = 0.5, .y = 0.3, .type = Type::kSmooth1},
                   {.x = 0.7, .y = 0.8, .cx = 0.2, .c = -0.5, .smoothX1 = 1.0, .type = Type::kFree1},
                   {.x = 1.0, .y = 0.0}});
    const VoEnvelopeComputer unit(data);
    const double frames = 48000.0 * 600.0; // ten minutes
    data.ScaleX(frames);
    const VoEnvelopeComputer scaled(data);
    for (int i = 0; i < 100000; ++i) {
        const double x = i / 100000.0;
        ASSERT_NEAR(scaled.ValueAt(x * frames), unit.ValueAt(x), 1e-5) << x;
    }
}

// The positions run from -50 to 1449.25 in steps of 0.75, so the blocks also cover the constant
// parts before and after the curve. Block borders fall into the middle of segments and rounded
// corners, and a block may span several segments.
TEST(EnvelopeComputer, FillDoesNotDependOnBlockSize) {
    VoEnvelopeData data = MakeCurve({{.x = 0.0, .y = 0.0, .c = 0.7, .smoothX1 = 0.5},
                                     {.x = 0.3, .y = 1.0, .smoothX1 = 0.5},
                                     {.x = 0.6, .y = 0.2, .c = -0.4, .type = Type::kMode3},
                                     {1.0, 0.0}});
    constexpr int kFrames = 1000;
    data.ScaleX(kFrames);
    const VoEnvelopeComputer computer(data);
    // A block of 7 leaves a shorter last block of 5 values, while 2000 fills everything in one
    // call.
    for (const int block : {1, 7, 256, 2000}) {
        std::array<float, 2001> values;
        values.fill(-1.0F);
        for (int done = 0; done < 2000; done += block)
            computer.Fill(&values[done], std::min(block, 2000 - done), done * 0.75 - 50.0, 0.75);
        for (int i = 0; i < 2000; ++i)
            ASSERT_FLOAT_EQ(values[i], static_cast<float>(computer.ValueAt(i * 0.75 - 50.0)))
                << block << " " << i;
        // The extra element still has its initial value, so no call wrote past its block.
        EXPECT_EQ(values[2000], -1.0F);
    }
}

// Smooth curves can leave the y range between their points. Random curves are drawn with the
// normal range and with a huge one, and the first must equal the second after clamping. Single
// values, blocks and conversion in place have to agree on this.
TEST(EnvelopeComputer, ClampsOvershootingCurves) {
    // The fixed seed and the plain remainder give the same curves on each platform, which the
    // standard distributions don't guarantee.
    std::mt19937 random(1);
    const auto pick = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
    int clampedCount = 0;
    for (int round = 0; round < 1000; ++round) {
        SCOPED_TRACE(round);
        VoEnvelopeData data;
        // Points are 1 to 8 twentieths apart. Clamping y makes the limits 0 and 1 more frequent
        // than the values between them, which provokes overshoots. In the same way, most corners
        // stay sharp.
        for (int x = 0; x <= 20; x += 1 + pick(8))
            data.points.push_back({.x = x / 20.0,
                                   .y = std::clamp(pick(9) / 4.0 - 0.5, 0.0, 1.0),
                                   .c = pick(5) / 2.0 - 1.0,
                                   .smoothX1 = std::max(0.0, pick(8) / 4.0 - 1.0),
                                   .type = pick(2) == 0 ? Type::kSmooth1 : static_cast<Type>(pick(2)),
                                   .smoothingType = static_cast<VoEnvelopeSmoothingType>(pick(2))});
        const VoEnvelopeComputer clamped(data);
        data.yMin = -1000.0;
        data.yMax = 1000.0;
        const VoEnvelopeComputer unclamped(data);
        std::array<double, 1000> block, read;
        clamped.Fill(block.data(), block.size(), 0.0, 0.001);
        for (std::size_t i = 0; i < read.size(); ++i)
            read[i] = i * 0.001;
        // The array holds positions before this call and the values at these positions after it.
        clamped.ConvertPositionsToValues(read.data(), read.size());
        for (std::size_t i = 0; i < read.size(); ++i) {
            const double drawn = unclamped.ValueAt(i * 0.001), expected = std::clamp(drawn, 0.0, 1.0);
            ASSERT_NEAR(clamped.ValueAt(i * 0.001), expected, 1e-6) << i;
            ASSERT_NEAR(block[i], expected, 1e-6) << i;
            ASSERT_NEAR(read[i], expected, 1e-6) << i;
            clampedCount += std::abs(drawn - expected) > 0.1;
        }
    }
    // Shows that the test isn't trivial: more than 1% of the million samples must be changed by
    // more than 0.1.
    EXPECT_GT(clampedCount, 10000);
}

TEST(EnvelopeComputer, CurvesNextToJumpsDoNotOvershoot) {
    // The curve has three points with the same x, between two smooth segments.
    VoEnvelopeData data = MakeCurve({{.x = 0.0, .y = 0.5, .type = Type::kSmooth1},
                                     {.x = 0.5, .y = 0.0, .smoothX1 = 0.5},
                                     {.x = 0.5, .y = 1.0, .smoothX1 = 0.5},
                                     {.x = 0.5, .y = 0.5, .smoothX1 = 0.5, .type = Type::kSmooth1},
                                     {.x = 1.0, .y = 1.0}});
    // Separates the three points by tiny gaps. This has to happen before the y range is widened
    // and the curve is built.
    data.Normalize();
    // Values are clamped to the y range. The default range from 0 to 1 would hide overshoots.
    data.yMin = -100.0;
    data.yMax = 100.0;
    const VoEnvelopeComputer jump(data);
    // A smooth segment that continued the nearly vertical jump would swing far beyond the points.
    EXPECT_LE(FindMaxMagnitude(jump, 0.0, 1.0), 1.0);
    // On each side, the curve must meet the point that is nearest to it. The middle point with y =
    // 1 is only part of the jump itself.
    EXPECT_NEAR(jump.ValueAt(0.4999999), 0.0, 1e-6);
    EXPECT_NEAR(jump.ValueAt(0.5000001), 0.5, 1e-6);

    // The first segment is vertical at its end. The smooth segment after it can't continue this slope.
    for (const Type type : {Type::kMode3, Type::kFree1}) {
        // The control point in the lower right corner makes `kFree1` end vertically, and c = 1
        // does this for `kMode3`. The limit of 1.1 leaves room for a slight overshoot, but not for
        // a continued slope.
        data.points = {{.x = 0.0, .y = 0.0, .cx = 1.0, .c = type == Type::kFree1 ? -1.0 : 1.0, .type = type},
                       {.x = 0.5, .y = 1.0, .smoothX1 = 0.01, .type = Type::kSmooth1},
                       {.x = 1.0, .y = 0.5}};
        EXPECT_LE(FindMaxMagnitude(VoEnvelopeComputer(data), 0.0, 1.0), 1.1);
    }
}

// Smoothing sizes outside 0 to 1 must give a usable curve. A NaN would also fail the comparison
// with 1.
TEST(EnvelopeComputer, HandlesInvalidPoints) {
    VoEnvelopeData data = MakeCurve({{.x = 0.0, .y = 0.0, .smoothX1 = 50.0},
                                     {.x = 0.5, .y = 1.0, .smoothX1 = -3.0},
                                     {.x = 0.6, .y = 0.5, .smoothX1 = 1e300},
                                     {.x = 1.0, .y = 0.0, .smoothX1 = 1e300}});
    std::array<float, 1001> values;
    values.fill(-1.0F);
    VoEnvelopeComputer computer(data);
    computer.Fill(values.data(), 1000, -0.5, 0.002);
    EXPECT_EQ(values[1000], -1.0F);
    for (int i = 0; i < 1000; ++i)
        ASSERT_LE(std::abs(values[i]), 1.0F);

    data.points[1].type = static_cast<Type>(7);
    // A failed `Build` leaves the computer as it was, so a caller can go on using the previous
    // curve after catching the exception.
    EXPECT_THROW(computer.Build(data), VoException);
    EXPECT_EQ(computer.ValueAt(0.5), 1.0); // the old curve is still valid
    data.points.pop_back();
    data.points.pop_back(); // the type of the last point is never used
    computer.Build(data);
    // Only the points (0, 0) and (0.5, 1) are left. The smoothing size of 50 at the first point
    // doesn't bend the line between them.
    EXPECT_DOUBLE_EQ(computer.ValueAt(0.25), 0.5);
}
