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

    /// Passes F1 to the owner if the mouse has moved to another control, so that the user needn't close the
    /// window first. If the mouse hasn't moved, the user still holds the key.
    bool OnInputEvent(const VoInputEvent& event) override {
        const bool hasMoved = VoGetWindowManager().GetCursorScreenPosition() != mousePosition_;
        return event.IsKeyDown(kVoKeyF1) && hasMoved && !GetOwnRect().Contains(event.point)
                   ? ForwardEvent(*GetOwner(), event)
                   : VoWindow::OnInputEvent(event);
    }
    bool OnBorderMouseDown(const VoInputEvent& event) override {
        return layout_.OnUnhandledEvent(event) || VoWindow::OnBorderMouseDown(event);
    }

private:
    VoScrollingColumnLayout& layout_; ///< some texts are higher than a small screen
    const VoPoint mousePosition_ = VoGetWindowManager().GetCursorScreenPosition(); ///< when the window opened
};
