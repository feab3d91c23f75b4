/*
 * Checks the fixed wave shapes and the generator that combines them into one period of a wave.
 * Rebuild mixes the two shapes next to the position, blends in a drawn curve according to the
 * depth, scales the result by its peak and puts it into the wave table. Values are then read from
 * it by phase or time. A test that changes the position, depth or curve must therefore call
 * Rebuild before it reads.
 */
#include "audio/dsp/signal_generator.h"
#include "core/thread/lock.h"
#include "data/xml/item.h"

#include <gtest/gtest.h>

#include <numbers>
#include <thread>

namespace {

VoSignalGenerator MakeGenerator(double position, double depth = 0.0) {
    VoSignalGenerator generator;
    generator.position = position;
    generator.envelopeDepth = depth;
    generator.Rebuild();
    return generator;
}

} // namespace

TEST(SignalShapes, HaveExpectedSamples) {
    const double angle = 2.0 * std::numbers::pi / 8192.0;
    const struct {
        int shape;
        std::size_t index;
        double value;
    } cases[] = {
        {0, 1024, 0.0625},
        {1, 1024, 0.5},
        {1, 2047, 2047.0 / 2048.0},
        {1, 2048, 2047.0 / 2048.0}, // the two samples in the middle of the half wave are equal
        {1, 8191, 0.0},
        {3, 1024, 0.25},
        {5, 5000, -std::sin(angle * (5000 - 4096))},
        {6, 100, 0.5 * std::sin(100 * angle) + 0.3 * std::sin(200 * angle) + 0.1 * std::sin(400 * angle)},
        {8, 0, 0.0},
        {10, 1024, std::pow(0.5, 0.1)},
        {11, 0, 0.0},
        {11, 31, 1.0},
        {11, 4095, 0.0},
        {11, 6000, -1.0},
        {12, 8191, 1.0 / 8192.0},
        {13, 8191, -1.0 + 1.0 / 4096.0},
        {14, 0, 38.0 / 32767.0},
        {14, 1, 7719.0 / 32767.0},
        {15, 0, 0.039906},
    };
    for (const auto& [shape, index, value] : cases)
        EXPECT_FLOAT_EQ(VoSignalShapes::GetShape(shape)[index], static_cast<float>(value))
            << shape << " " << index;
}

TEST(SignalShapes, PositionHasExpectedName) {
    EXPECT_EQ(VoSignalShapePositionText(5.0), "Sine");
    // 2.25 lies between shapes 2 and 3 and takes 75% of the first. 2.999 rounds to 100% of shape
    // 3, and a position below 0 gives shape 0.
    EXPECT_EQ(VoSignalShapePositionText(2.25), "75% Sine power 8, 25% Sine power 4");
    EXPECT_EQ(VoSignalShapePositionText(2.999), "Sine power 4");
    EXPECT_EQ(VoSignalShapePositionText(15.0), "Mess");
    EXPECT_EQ(VoSignalShapePositionText(-3.0), "Exponencial");
}

TEST(SignalGenerator, InitialWaveIsASine) {
    const VoSignalGenerator generator;
    for (const double phase : {0.0, 0.1, 0.25, 0.5, 0.75, 0.9, 1.0, 7.3, 300000.25, -0.1, -2.75})
        EXPECT_NEAR(generator.ValueAtPhase(phase), std::sin(2.0 * std::numbers::pi * phase), 1e-3) << phase;
    EXPECT_EQ(generator.ValueAtTime(1.0), generator.ValueAtTime(0.0));
}

TEST(SignalGenerator, TimeDependsOnRate) {
    VoSignalGenerator generator;
    // With this rate a period lasts 2 pi, so the wave as a function of time is sin(t).
    generator.rate = 1.0 / (2.0 * std::numbers::pi);
    generator.Rebuild();
    EXPECT_NEAR(generator.ValueAtTime(1.0), std::sin(1.0), 1e-3);
    EXPECT_NEAR(generator.WrapTime(7.0), 7.0 - 2.0 * std::numbers::pi, 1e-12);
}

TEST(SignalGenerator, BlendsAndNormalizesShapes) {
    const VoSignalGenerator between = MakeGenerator(12.5);
    // This position blends equal parts of "Saw" and "Full saw". The result falls from 1 to -0.5.
    EXPECT_FLOAT_EQ(between.wave.table[0], 1.0F);
    EXPECT_NEAR(between.wave.table[8191], -0.5, 1e-3);
    // The table repeats its first sample after the 8192 samples of the period.
    EXPECT_EQ(between.wave.table[8192], between.wave.table[0]);
    const VoSignalGenerator last = MakeGenerator(20.0);
    // Rebuild also writes the clamped position back to the field.
    EXPECT_EQ(last.position, 15.0);
    EXPECT_NEAR(last.wave.table[0], 0.039906, 1e-5);
    EXPECT_EQ(MakeGenerator(-3.0).position, 0.0);
}

TEST(SignalGenerator, MixesTheDrawnCurve) {
    // The initial curve rises to 1 within a quarter of the period, falls to -1, and returns to 0.
    EXPECT_NEAR(MakeGenerator(12.0, 0.999995).ValueAtPhase(0.125), 0.5, 1e-6);
    // A depth this close to 0 counts as 0, since the 0.875 of the saw must come out exactly.
    EXPECT_EQ(MakeGenerator(12.0, 0.000005).ValueAtPhase(0.125), 0.875);
    // At half the period the saw gives 0.5 and the curve 0, so the mix is 0.25. The mix peaks at
    // phase 0.25 with (0.75 + 1) / 2 = 0.875, by which it is divided.
    EXPECT_NEAR(MakeGenerator(12.0, 0.5).ValueAtPhase(0.5), 0.25 / 0.875, 1e-3);
    VoSignalGenerator silent;
    for (VoEnvelopePoint& point : silent.envelope.points)
        point.y = 0.0;
    silent.envelopeDepth = 1.0;
    // The peak of this mix is 0, and scaling by it must not turn the wave into NaN.
    silent.Rebuild();
    EXPECT_EQ(silent.ValueAtPhase(0.25), 0.0);
}

TEST(SignalGenerator, RestoresSavedSettings) {
    VoSignalGenerator saved = MakeGenerator(3.5, 0.25);
    saved.envelope.points[1].y = 0.5;
    saved.Rebuild();
    VoXMLItem item;
    saved.Save(item);
    // Saving twice into one item must not duplicate the curve: the loaded one has 4 points, not 8.
    saved.Save(item);
    VoSignalGenerator loaded;
    loaded.Load(item);
    EXPECT_EQ(loaded.envelope.points.size(), 4U);
    EXPECT_EQ(loaded.wave.table, saved.wave.table);
    loaded.Load(VoXMLItem()); // keeps the position, but resets the depth of the drawn curve
    EXPECT_EQ(loaded.position, 3.5);
    EXPECT_EQ(loaded.envelopeDepth, 0.0);
    EXPECT_EQ(loaded.envelope.points[1].y, 0.5);
}

TEST(SignalGenerator, ReplacesTheWaveAtomically) {
    VoLock lock;
    VoSignalGenerator generator = MakeGenerator(1.0);
    generator.lock = &lock;
    const VoWavetable triangle = generator.wave;
    const VoWavetable rectangle = MakeGenerator(11.0).wave;
    // The reader compares the table under the generator's lock and must find one of the two
    // complete waves, whatever Rebuild is doing. As the last variable declared here, the thread is
    // destroyed first: its destructor requests the stop and joins while the lock, the generator
    // and both waves still exist.
    const std::jthread reader([&](const std::stop_token& stop) {
        while (!stop.stop_requested()) {
            const VoScopedLock block(lock);
            ASSERT_TRUE(generator.wave.table == triangle.table || generator.wave.table == rectangle.table);
        }
    });
    for (int i = 0; i < 5000; ++i) {
        generator.position = i % 2 ? 1.0 : 11.0;
        generator.Rebuild();
    }
}
