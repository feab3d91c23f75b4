#pragma once

#include "gui/control/panel.h"
#include "host/look/plain_style.h"
#include "host/window_system.h"
#include "support/simulated_user.h"
#include "support/xml_text.h"

#include <gtest/gtest.h>

/// Base class for tests of the user interface. The windows have the plain style, which has no window frames
/// and doesn't scale controls, so that all positions are known.
class GuiTest : public testing::Test {
protected:
    GuiTest() { windows.SetDefaultStyle(std::make_unique<VoHostPlainStyle>()); }

    /// Creates an invisible window that doesn't save its state.
    std::unique_ptr<VoWindow> MakeWindow(const VoString& name = "window", VoPoint size = {1, 1}) {
        auto window = std::make_unique<VoWindow>(nullptr, name, name, size);
        window->GetOptions().autoSaveState = false;
        window->GetOptions().startsCentered = false;
        return window;
    }

    VoHostWindowSystem windows;
    VoHostDesktop& desktop = windows.GetDesktop();
    SimulatedUser user{desktop};
};

/// Parses the XML description of a control. Apostrophes in it are replaced by quotation marks.
inline VoXMLItem ParseDescription(std::string description) {
    std::replace(description.begin(), description.end(), '\'', '"');
    return ParseXML(description);
}
