/*
 * Checks that the limiter's drawn curve follows its threshold: at 0.51 its height falls from 0.587
 * to 0.51 when the threshold becomes 1.
 */
#include "support/panel_test.h"

namespace {

class LimiterPanel : public PanelTest {
protected:
    LimiterPanel() : PanelTest("VoLimiterAudioEffectPluginInterface") {}
};

} // namespace

TEST_F(LimiterPanel, ShowsTheCurveOfTheParameters) {
    EXPECT_NEAR(FindCurveHeight(0.51), 0.587, 0.01);
    plugin.FindParameter("threshold")->SetReal(1.0);
    plugin.Call(kVoUpdateParameters, 1);
    desktop.ProcessEvents();
    EXPECT_NEAR(FindCurveHeight(0.51), 0.51, 0.01);
}
