#pragma once

#include "gui/control/panel.h"

/// Tells what a control is for and how it is used: what F1 and the help buttons open. It lies beside the control
/// until it is closed.
class VoHostHelpWindow final : public VoWindow {
public:
    /// What has nothing to tell leaves it to the control around it. Null when nobody has.
    static std::unique_ptr<VoHostHelpWindow> Open(VoControl& control);

    VoHostHelpWindow(VoControl& control, const VoContentDataRef& text);
};
