#include "host/heap.h"
#include "host/library.h"
#include "host/look/host_style.h"
#include "host/window/listing.h"
#include "plugins/plugin_table.h"

#include <dlfcn.h>
#include <gtest/gtest.h>

namespace {

/// A host whose window goes on when the library is gone.
struct LibraryPanel : testing::Test {
    LibraryPanel() { windows.SetDefaultStyle(std::make_unique<VoHostStyle>(1)); }

    /// The mouse over everything that is to be seen, and a click with each button. What opens is closed again.
    void UseAll() {
        std::vector<VoPoint> places;
        for (const VoHostListed& entry : VoListControls(desktop))
            if (entry.states.find("hidden") == std::string::npos && entry.control->GetParent())
                places.push_back({(entry.rectangle.left + entry.rectangle.right) / 2,
                                  (entry.rectangle.top + entry.rectangle.bottom) / 2});
        for (const VoPoint place : places)
            for (const VoClick button : {VoClick::kLeft, VoClick::kRight}) {
                desktop.MoveMouse(place);
                desktop.PressButton(button);
                desktop.ReleaseButton(button);
                desktop.Settle();
            }
        desktop.TurnWheel(120);
        desktop.PassTime(300);
    }

    VoHostWindows windows;
    VoHostDesktop& desktop = windows.GetDesktop();
};

} // namespace

TEST_F(LibraryPanel, LeavesTheHostsWindowWhole) {
    for (const VoPluginListing& listing : kVoPlugins) {
        SCOPED_TRACE(listing.shortName);
        VoWindow window(nullptr, "window", "Window", {600, 400});
        window.Options().autoSaveState = false;
        auto& editor = window.Add<VoContainer>("editor");
        window.SetClientControl(&editor);
        {
            VoDynamicLibrary library(VO_LIBRARY_PATH);
            const auto entry = reinterpret_cast<VoPluginEntryFunction>(
                library.GetProcAddress(listing.GetEntryFunction().ToUTF8().c_str()));
            ASSERT_NE(entry, nullptr);
            VoHostPlugin plugin(entry);
            plugin.Call(kVoOpenPanel, static_cast<VoControl*>(&editor));
            window.Show();
            UseAll();
            plugin.Call(kVoClosePanel, static_cast<VoControl*>(&editor));
            window.Remove(editor);
        }
        EXPECT_EQ(dlopen(VO_LIBRARY_PATH, RTLD_NOW | RTLD_NOLOAD), nullptr) << "something kept the library";
        window.SetClientControl(&window.Add<VoPanel>("after"));
        window.ResetStyleSizes();
        UseAll();
        desktop.TakePicture(desktop.GetShownRect());
    }
}
