/*
 * Runs impulses through the Convolver plugin and compares the output with coefficients computed
 * here from the plugin's initial curve. Each test keeps one plugin across its steps, so SetLength
 * ends with 512 silent frames. That is as many as the longest tested length, so nothing of an
 * earlier pass reaches the samples that are compared.
 */
#include "support/effect_test.h"

#include <cmath>
#include <numeric>

namespace {

struct Convolver : EffectTest {
    Convolver() : EffectTest("Convolver") { plugin.Call(kVoSetEffectFormat, 2, 48000); }

    void SetLength(int length) {
        plugin.FindParameter("length")->SetInteger(length);
        plugin.Call(kVoUpdateParameters, 0);
        // The first block with new coefficients fades in. So process a silent block first.
        Process(Sound(2, std::vector<float>(512)), 512);
    }
};

TEST_F(Convolver, ConvolvesTheSoundWithTheCurve) {
    for (const int length : {2, 5, 16, 512})
        for (const int block : {1, 7, 512, 2000}) {
            SetLength(length);
            const Sound sound = Process({MakeImpulse(2000, 3), MakeImpulse(2000, 600, -0.5f)}, block);
            // The initial curve is a line from 1 for the oldest sample to -1 for the current one.
            std::vector<double> coefficients;
            for (int i = 0; i < length; ++i)
                coefficients.push_back(2.0 * (i + 0.5) / length - 1.0);
            // The expected output is scaled so that the absolute coefficients add up to 1. A
            // length of 2 gives -0.5 and 0.5, so the first channel must hold -0.5 in frame 3 and
            // 0.5 in frame 4.
            const double sum = std::accumulate(coefficients.begin(), coefficients.end(), 0.0,
                                               [](double a, double b) { return a + std::abs(b); });
            for (int i = 0; i < 2000; ++i) {
                const auto getCoefficient = [&](int at) {
                    return at >= 0 && at < length ? coefficients[at] / sum : 0.0;
                };
                const auto frame = static_cast<std::size_t>(i);
                ASSERT_NEAR(sound[0][frame], getCoefficient(i - 3), 1e-6)
                    << "length " << length << ", blocks of " << block << ", frame " << i;
                ASSERT_NEAR(sound[1][frame], -0.5 * getCoefficient(i - 600), 1e-6)
                    << "length " << length << ", blocks of " << block << ", frame " << i;
            }
        }
}

TEST_F(Convolver, SkipClearsThePreviousSound) {
    SetLength(100);
    Process(Sound(2, MakeImpulse(50)), 50);
    EXPECT_NE(Process(Sound(2, std::vector<float>(10)), 10)[0][9], 0.0f);
    plugin.Call(kVoSkip, 1);
    // The response to the impulse lasts 100 frames, and 60 of them have been played. Without the
    // skip, the other 40 would still sound.
    EXPECT_EQ(Process(Sound(2, std::vector<float>(40)), 40), Sound(2, std::vector<float>(40)));
}

} // namespace
