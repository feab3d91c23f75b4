#pragma once

#include "gui/editors/graph_editor.h"
#include "host/look/plain_style.h"
#include "host/window/plugin_window.h"
#include "support/effect_test.h"
#include "support/simulated_user.h"

/// Base class for the tests of a panel. The plug-in's window is open and uses the plain style, so that all
/// positions are known.
class PanelTest : public testing::Test {
protected:
    /// `entry` is the name of an entry function, for example "VoLimiterAudioEffectPluginInterface".
    explicit PanelTest(const std::string& entry, VoPoint size = {600, 600})
        : plugin(library.FindEntryFunction(entry)), window(WithPlainStyle(plugin), "plugin", size) {
        window.GetOptions().autoSaveState = false;
        plugin.Call(kVoSetEffectFormat, 2, 48000);
        window.OpenPanel();
        window.Show();
        desktop.ProcessEvents();
    }

    template <class Control = VoControl>
    Control& Get(const VoString& name) {
        auto* const control = dynamic_cast<Control*>(window.Find(name));
        if (!control)
            throw std::runtime_error("no " + name.ToUTF8());
        return *control;
    }
    /// Returns the position of a control's top left corner on the desktop.
    VoPoint GetOrigin(const VoControl& control) {
        const VoRect rectangle = desktop.GetWindowRect(window);
        return VoPoint{rectangle.left, rectangle.top} + control.GetPositionInWindow();
    }
    VoPoint GetCenter(const VoControl& control) {
        const VoPoint size = control.GetHitTestRect().GetSize();
        return GetOrigin(control) + VoPoint{size.x / 2, size.y / 2};
    }
    void Click(const VoString& name) { user.Click(GetCenter(Get(name))); }
    /// Returns the position of a point in the graph, in desktop coordinates. `x` and `y` are values of the
    /// axes.
    VoPoint GetGraphPosition(double x, double y) {
        const auto& editor = Get<VoGraphEditor>("shapeeditor");
        const auto toPixel = [&](VoAxis axis, double value) {
            return editor.GetAxis(axis, editor.GetRange(axis)).ToIntegerPixel(value);
        };
        return GetOrigin(editor) + VoPoint{toPixel(VoAxis::kHorizontal, x), toPixel(VoAxis::kVertical, y)};
    }
    /// Finds the graph's curve in one column of pixels: the pixel that differs most from the background.
    /// `fraction` is the position of the column on the horizontal axis, from 0 to 1. Returns the height of
    /// the curve on the vertical axis, from 0 to 1.
    double FindCurveHeight(double fraction) {
        const auto& editor = Get<VoGraphEditor>("shapeeditor");
        const VoRect& area = editor.GetGraphArea();
        const VoPoint origin = GetOrigin(editor);
        const int x = origin.x + area.left + static_cast<int>(fraction * (area.right - area.left));
        const VoBitmap column = desktop.TakeScreenshot({x, origin.y + area.top, x, origin.y + area.bottom});
        const auto getDistance = [&](int row) {
            const VoColor color = column.GetPixel(0, row), background = column.GetPixel(0, 1);
            return std::abs(color.red - background.red) + std::abs(color.green - background.green) +
                   std::abs(color.blue - background.blue);
        };
        int row = 1;
        for (int i = 2; i < column.GetHeight() - 2; ++i) // skips the frame of the graph
            if (getDistance(i) > getDistance(row))
                row = i;
        return 1.0 - static_cast<double>(row) / (column.GetHeight() - 1);
    }

    void Load(std::string_view settings) {
        VoXMLItem item = ParseXML(settings);
        plugin.Call(kVoLoadSettings, &item);
        desktop.ProcessEvents();
    }
    VoXMLItem Save() {
        VoXMLItem settings("settings");
        plugin.Call(kVoSaveSettings, &settings);
        return settings;
    }
    /// Returns the color at a position of the desktop.
    VoColor GetPixel(VoPoint position) {
        return desktop.TakeScreenshot({position.x, position.y, position.x, position.y}).GetPixel(0, 0);
    }

    VoHostLibrary library{VO_LIBRARY_PATH};
    VoHostDesktop& desktop = library.GetWindowSystem().GetDesktop();
    SimulatedUser user{desktop};
    VoHostPlugin plugin;
    VoHostPluginWindow window;

private:
    VoHostPlugin& WithPlainStyle(VoHostPlugin& preparedPlugin) {
        library.GetWindowSystem().SetDefaultStyle(std::make_unique<VoHostPlainStyle>());
        return preparedPlugin;
    }
};
