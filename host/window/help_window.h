#pragma once

#include "gui/control/panel.h"

/// The help window, which opens with F1 and the help buttons. It explains what a control is for and how to
/// use it, and stays beside the control until the user closes it.
class VoHostHelpWindow final : public VoWindow {
public:
    /// Opens the help text of a control, or of its nearest parent that has one. Returns null if neither the
    /// control nor its parents have a help text.
    static std::unique_ptr<VoHostHelpWindow> OpenFor(VoControl& control);

    VoHostHelpWindow(VoControl& control, const VoContentDataRef& text);
};
