/*
 * Opens the panel of each plugin inside a window that belongs to the host, clicks through it,
 * closes it and unloads the library. The same window then gets a new client control and is clicked
 * and painted again. If the window or the desktop still referred to code or data of the library,
 * this second pass would access memory that is no longer mapped.
 */
#include "host/heap.h"
#include "host/library.h"
#include "host/look/host_style.h"
#include "host/window/ui_elements.h"
#include "plugins/plugin_table.h"

#include <dlfcn.h>
#include <gtest/gtest.h>

namespace {

/// A host whose window remains open after the library was unloaded.
struct LibraryPanel : testing::Test {
    LibraryPanel() { windows.SetDefaultStyle(std::make_unique<VoHostStyle>(1)); }

    /// Clicks all visible elements with the left and the right mouse button. If a click opens a menu, the
    /// next click closes it.
    void ClickAllElements() {
        // The positions are collected before the first click, because a click can change the
        // elements that the list refers to. Windows themselves have no parent and are skipped.
        std::vector<VoPoint> positions;
        for (const VoUIElement& entry : VoListUIElements(desktop))
            if (entry.states.find("hidden") == std::string::npos && entry.control->GetParent())
                positions.push_back({(entry.rectangle.left + entry.rectangle.right) / 2,
                                     (entry.rectangle.top + entry.rectangle.bottom) / 2});
        for (const VoPoint position : positions)
            for (const VoClick button : {VoClick::kLeft, VoClick::kRight}) {
                desktop.MoveMouse(position);
                desktop.PressButton(button);
                desktop.ReleaseButton(button);
                desktop.ProcessEvents();
            }
        desktop.TurnWheel(120);
        desktop.AdvanceTime(300);
    }

    VoHostWindowSystem windows;
    // Must be declared after `windows`, from which it is initialized.
    VoHostDesktop& desktop = windows.GetDesktop();
};

} // namespace

TEST_F(LibraryPanel, KeepsTheHostWindowUsableAfterUnloading) {
    for (const VoPluginDescriptor& descriptor : kVoPlugins) {
        SCOPED_TRACE(descriptor.shortName);
        VoWindow window(nullptr, "window", "Window", {600, 400});
        window.GetOptions().autoSaveState = false;
        auto& editor = window.Add<VoContainer>("editor");
        window.SetClientControl(&editor);
        {
            // The block sets the end of the library. Its objects are destroyed in reverse order,
            // so the plugin is gone before the library is unloaded. The editor must be removed
            // inside the block too, while the code of the controls in it is still loaded.
            VoDynamicLibrary library(VO_LIBRARY_PATH);
            const auto entry = reinterpret_cast<VoPluginEntryFunction>(
                library.GetProcAddress(descriptor.GetEntryFunctionName().ToUTF8().c_str()));
            ASSERT_NE(entry, nullptr);
            VoHostPlugin plugin(entry);
            plugin.Call(kVoOpenPanel, static_cast<VoControl*>(&editor));
            window.Show();
            ClickAllElements();
            plugin.Call(kVoClosePanel, static_cast<VoControl*>(&editor));
            window.Remove(editor);
        }
        // RTLD_NOLOAD loads nothing and returns a handle only if the library is already in the
        // process, so a null pointer proves that it was unloaded.
        EXPECT_EQ(dlopen(VO_LIBRARY_PATH, RTLD_NOW | RTLD_NOLOAD), nullptr) << "the library is still loaded";
        window.SetClientControl(&window.Add<VoPanel>("after"));
        window.ResetStyleSizes();
        ClickAllElements();
        desktop.TakeScreenshot(desktop.GetVisibleWindowBounds());
    }
}
