/*
 * Resizes plugin windows between 640 and 460 pixels and checks whether two parameters are side by
 * side or one below the other. Equal top positions mean one row with two columns, and a smaller
 * top of the first means a single column.
 */
#include "host/look/host_style.h"
#include "host/window/plugin_window.h"

#include <gtest/gtest.h>

TEST(ParameterColumnLayout, HasAsManyColumnsAsFitIntoTheWindow) {
    VoHostLibrary library{VO_LIBRARY_PATH};
    library.GetWindowSystem().SetDefaultStyle(std::make_unique<VoHostStyle>(1));
    // The screen must be large enough not to limit the size of the windows.
    library.GetWindowSystem().GetDesktop().SetWorkAreas({{0, 0, 1919, 1199}});
    const struct {
        const char* plugin;
        VoString first; ///< in the same row as `second` if there are two columns
        VoString second;
    } cases[] = {
        {"VoCompressorAudioEffectPluginInterface", "gain", "outputgain"},
        {"VoAnalyzerAudioEffectPluginInterface", "mode", "average"},
    };
    for (const auto& [name, first, second] : cases) {
        VoHostPlugin plugin(library.FindEntryFunction(name));
        VoHostPluginWindow window(plugin, "window");
        window.GetOptions().autoSaveState = false;
        window.OpenPanel();
        window.Show();
        const auto getTop = [&](const VoString& control) {
            return window.Find(control)->GetPositionInWindow().y;
        };
        const VoPoint size = window.GetSize();
        EXPECT_EQ(size.x, 640) << name;
        EXPECT_EQ(getTop(first), getTop(second)) << name;

        // Only the width changes. A single column needs more rows, so the area of the parameters
        // must grow at the expense of the editor below it, which must not overlap the last row.
        window.Resize({460, size.y});
        EXPECT_EQ(window.GetSize().x, 460) << name;
        EXPECT_LT(getTop(first), getTop(second)) << name;
        const VoControl& last = *window.Find("parameters")->GetChildren().back();
        EXPECT_LE(last.GetPositionInWindow().y + last.GetSize().y,
                  window.Find("editor")->GetPositionInWindow().y)
            << "the panel must leave enough space for all rows";

        // The layout must not stay in the narrow state: at the old width, the second column
        // returns.
        window.Resize({640, size.y});
        EXPECT_EQ(getTop(first), getTop(second)) << name;
    }
}
