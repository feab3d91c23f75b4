#pragma once

#include "gui/editors/graph_editor.h"
#include "host/look/plain_style.h"
#include "host/window/plugin_window.h"
#include "support/effect_test.h"
#include "support/hands.h"

/// A plug-in with its window open, as a host shows it, in the plain look of known numbers.
class PanelTest : public testing::Test {
protected:
    /// The name of an entry function, such as "VoLimiterAudioEffectPluginInterface".
    explicit PanelTest(const std::string& entry, VoPoint size = {600, 600})
        : plugin(library.FindEntry(entry)), window(Prepare(plugin), "plugin", size) {
        window.Options().autoSaveState = false;
        plugin.Call(kVoSetEffectFormat, 2, 48000);
        window.OpenPanel();
        window.Show();
        desktop.Settle();
    }

    template <class Control = VoControl>
    Control& Get(const VoString& name) {
        auto* const control = dynamic_cast<Control*>(window.Find(name));
        if (!control)
            throw std::runtime_error("no " + name.ToUTF8());
        return *control;
    }
    /// The corner and the middle of a control, on the desktop.
    VoPoint GetOrigin(const VoControl& control) {
        const VoRect rectangle = desktop.GetWindowRect(window);
        return VoPoint{rectangle.left, rectangle.top} + control.GetPositionInWindow();
    }
    VoPoint GetPlace(const VoControl& control) {
        const VoPoint size = control.GetMouseRect().GetSize();
        return GetOrigin(control) + VoPoint{size.x / 2, size.y / 2};
    }
    void Click(const VoString& name) { hands.Click(GetPlace(Get(name))); }
    /// The desktop's place of two values of the graph.
    VoPoint At(double x, double y) {
        const auto& editor = Get<VoGraphEditor>("shapeeditor");
        const auto toPixel = [&](VoAxis axis, double value) {
            return editor.GetAxis(axis, editor.GetRange(axis)).ToWholePixel(value);
        };
        return GetOrigin(editor) + VoPoint{toPixel(VoAxis::kHorizontal, x), toPixel(VoAxis::kVertical, y)};
    }
    /// Where the graph's curve is in a column, both in shares of the axes: the line is what differs most from the
    /// background.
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

    void Load(std::string_view settings) {
        VoXMLItem item = ItemOf(settings);
        plugin.Call(kVoLoadSettings, &item);
        desktop.Settle();
    }
    VoXMLItem Save() {
        VoXMLItem settings("settings");
        plugin.Call(kVoSaveSettings, &settings);
        return settings;
    }
    /// The colour at a place of the desktop.
    VoColor GetPixel(VoPoint place) {
        return desktop.TakePicture({place.x, place.y, place.x, place.y}).GetPixel(0, 0);
    }

    VoHostLibrary library{VO_LIBRARY_PATH};
    VoHostDesktop& desktop = library.GetWindows().GetDesktop();
    Hands hands{desktop};
    VoHostPlugin plugin;
    VoHostPluginWindow window;

private:
    VoHostPlugin& Prepare(VoHostPlugin& made) {
        library.GetWindows().SetDefaultStyle(std::make_unique<VoHostPlainStyle>());
        return made;
    }
};
