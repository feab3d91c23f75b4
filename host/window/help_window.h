#pragma once

#include "gui/control/panel.h"
#include "host/window/scrolling_column_layout.h"

/// The help window, which opens with F1 and the help buttons. It explains what a control is for and how to
/// use it, and stays beside the control until the user closes it.
class VoHostHelpWindow final : public VoWindow {
public:
    /// Opens the help text of a control, or of its nearest parent that has one. Returns null if neither the
    /// control nor its parents have a help text.
    static std::unique_ptr<VoHostHelpWindow> OpenFor(VoControl& control);

    VoHostHelpWindow(VoControl& control, const VoContentDataRef& text);

    /// Shows the help of another control if the user moves the mouse to it and presses F1.
    bool OnInputEvent(const VoInputEvent& event) override;
    bool OnBorderMouseDown(const VoInputEvent& event) override {
        return layout_.OnUnhandledEvent(event) || VoWindow::OnBorderMouseDown(event);
    }

private:
    VoScrollingColumnLayout& layout_; ///< some texts are higher than a small screen
    const VoPoint initialMousePosition_ = VoGetWindowManager().GetCursorScreenPosition();
};
