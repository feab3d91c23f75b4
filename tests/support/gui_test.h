#pragma once

#include "gui/control/panel.h"
#include "host/look/plain_style.h"
#include "host/windows.h"
#include "support/hands.h"
#include "support/xml_text.h"

#include <gtest/gtest.h>

/// A host with windows of the plain look, whose measures are all known: no frames, nothing scaled.
class GuiTest : public testing::Test {
protected:
    GuiTest() { windows.SetDefaultStyle(std::make_unique<VoHostPlainStyle>()); }

    /// A window that keeps no state, not yet shown.
    std::unique_ptr<VoWindow> MakeWindow(const VoString& name = "window", VoPoint size = {1, 1}) {
        auto window = std::make_unique<VoWindow>(nullptr, name, name, size);
        window->Options().autoSaveState = false;
        window->Options().moveToScreenCenter = false;
        return window;
    }

    VoHostWindows windows;
    VoHostDesktop& desktop = windows.GetDesktop();
    Hands hands{desktop};
};

/// The element of a description, in which apostrophes stand for quotation marks.
inline VoXMLItem Described(std::string description) {
    std::replace(description.begin(), description.end(), '\'', '"');
    return ItemOf(description);
}
