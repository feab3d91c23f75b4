#pragma once

#include "host/look/plain_style.h"
#include "host/window/plugin_window.h"
#include "support/effect_test.h"

/// A plug-in with its window open, as a host shows it, in the plain look of known numbers.
class PanelTest : public testing::Test {
protected:
    /// The name of an entry function, such as "VoLimiterAudioEffectPluginInterface".
    explicit PanelTest(const std::string& entry, VoPoint size = {600, 600})
        : plugin(library.FindEntry(entry)), window(Prepare(plugin), "plugin", size) {
        window.Options().autoSaveState = false;
        plugin.Call(100, 2, 48000);
        window.OpenEditor();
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
        return VoPoint{rectangle.left, rectangle.top} + control.GetWindowPosition();
    }
    VoPoint GetPlace(const VoControl& control) {
        const VoPoint size = control.GetShownSize();
        return GetOrigin(control) + VoPoint{size.x / 2, size.y / 2};
    }
    void Click(VoPoint place, VoClick button = VoClick::kLeft) {
        desktop.MoveMouse(place);
        desktop.PressButton(button);
        desktop.ReleaseButton(button);
        desktop.Settle();
    }
    void Click(const VoString& name) { Click(GetPlace(Get(name))); }

    void Load(std::string_view settings) {
        VoXMLItem item = ItemOf(settings);
        plugin.Call(12, &item);
        desktop.Settle();
    }
    VoXMLItem Save() {
        VoXMLItem settings("settings");
        plugin.Call(11, &settings);
        return settings;
    }
    /// The colour at a place of the desktop.
    VoColor GetPixel(VoPoint place) {
        return desktop.TakePicture({place.x, place.y, place.x, place.y}).GetPixel(0, 0);
    }

    VoHostLibrary library{VO_LIBRARY_PATH};
    VoHostDesktop& desktop = library.GetWindows().GetDesktop();
    VoHostPlugin plugin;
    VoHostPluginWindow window;

private:
    VoHostPlugin& Prepare(VoHostPlugin& made) {
        library.GetWindows().SetDefaultStyle(std::make_unique<VoHostPlainStyle>());
        return made;
    }
};
