#include "gui/editors/graph_editor.h"
#include "support/panel_test.h"

namespace {

class LimiterEditor : public PanelTest {
protected:
    LimiterEditor() : PanelTest("VoLimiterAudioEffectPluginInterface") {}

    /// Where the curve is in a column of the graph, in shares of full scale: the line is what differs most from
    /// the background.
    double FindCurve(double share) {
        const auto& editor = Get<VoGraphEditor>("shapeeditor");
        const VoRect& area = editor.GetGraphArea();
        const VoPoint origin = GetOrigin(editor);
        const int x = origin.x + area.left + static_cast<int>(share * (area.right - area.left));
        const VoBitmap column = desktop.TakePicture({x, origin.y + area.top, x, origin.y + area.bottom});
        const auto getDistance = [&](int row) {
            const VoColor color = column.GetPixel(0, row), background = column.GetPixel(0, 1);
            return std::abs(color.red - background.red) + std::abs(color.green - background.green) +
                   std::abs(color.blue - background.blue);
        };
        int row = 1;
        for (int i = 2; i < column.GetHeight() - 2; ++i) // between the frame
            if (getDistance(i) > getDistance(row))
                row = i;
        return 1.0 - static_cast<double>(row) / (column.GetHeight() - 1);
    }
};

} // namespace

TEST_F(LimiterEditor, ShowsTheCurveOfItsParameters) {
    EXPECT_NEAR(FindCurve(0.51), 0.587, 0.01);
    plugin.FindParameter("threshold")->SetReal(1.0);
    plugin.Call(4, 1);
    desktop.Settle();
    EXPECT_NEAR(FindCurve(0.51), 0.51, 0.01);
}
