#include "support/effect_test.h"

#include <cmath>
#include <numeric>

namespace {

struct Convolver : EffectTest {
    Convolver() : EffectTest("Convolver") { plugin.Call(kVoSetEffectFormat, 2, 48000); }

    void SetLength(int length) {
        plugin.FindParameter("length")->SetInteger(length);
        plugin.Call(kVoUpdateParameters, 0);
        Run(Sound(2, std::vector<float>(512)), 512); // the next block isn't the one that is faded
    }
};

TEST_F(Convolver, WeighsEachSampleAndThoseBeforeIt) {
    for (const int length : {2, 5, 16, 512})
        for (const int block : {1, 7, 512, 2000}) {
            SetLength(length);
            const Sound sound = Run({MakeImpulse(2000, 3), MakeImpulse(2000, 600, -0.5f)}, block);
            // The drawn line falls from 1 at the oldest sample to -1 at the current one.
            std::vector<double> weights;
            for (int i = 0; i < length; ++i)
                weights.push_back(2.0 * (i + 0.5) / length - 1.0);
            const double sum = std::accumulate(weights.begin(), weights.end(), 0.0,
                                               [](double a, double b) { return a + std::abs(b); });
            for (int i = 0; i < 2000; ++i) {
                const auto weight = [&](int at) { return at >= 0 && at < length ? weights[at] / sum : 0.0; };
                const auto frame = static_cast<std::size_t>(i);
                ASSERT_NEAR(sound[0][frame], weight(i - 3), 1e-6) << length << " " << block << " " << i;
                ASSERT_NEAR(sound[1][frame], -0.5 * weight(i - 600), 1e-6) << length << " " << block;
            }
        }
}

TEST_F(Convolver, ForgetsWhatSoundedWhenTheHostSkips) {
    SetLength(100);
    Run(Sound(2, MakeImpulse(50)), 50);
    EXPECT_NE(Run(Sound(2, std::vector<float>(10)), 10)[0][9], 0.0f);
    plugin.Call(kVoSkip, 1);
    EXPECT_EQ(Run(Sound(2, std::vector<float>(40)), 40), Sound(2, std::vector<float>(40)));
}

} // namespace
