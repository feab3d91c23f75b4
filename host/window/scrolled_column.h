#pragma once

#include "gui/control/kept_wheel.h"
#include "gui/controls/scroll_bar.h"
#include "gui/layout/stack.h"

/// The contents of a window, one below the other. Where they are higher than the screen, the window isn't: a bar
/// at its right scrolls them.
class VoScrolledColumn final : public VoLayoutClient {
public:
    VoScrolledColumn() : VoLayoutClient(VoAxis::kVertical) {}

    /// Scrolls as little as it takes to see these rows of the window, or the first ones where not all fit.
    /// False when they are in view already.
    bool Show(VoRange rows);
    /// What nobody else in the window used: the wheel and the page keys scroll.
    bool OnUnusedEvent(const VoInputEvent& event);
    /// Sees all input, before what lies in the window: the wheel that has scrolled goes on to do so.
    bool KeepsWheel(const VoInputEvent& event);

    VoRect Arrange(VoControl& window, VoRect area) override;
    void ComputeSize(VoControl& window, VoLayoutNeed& need, VoSizeKind kind) override;

private:
    void MakeBar(VoControl& window);

    VoScrollBar* bar_ = nullptr; ///< the window's, made when it is first needed
    VoRange view_;               ///< rows of the window that show the contents
    int height_ = 0;             ///< that the contents need
    VoKeptWheel wheel_;
};

/// Scrolls the window that a control lies in to some of its rows, if it scrolls. False when they are in view.
bool VoScrollIntoView(const VoControl& control, VoRange rows);
