#pragma once

#include "gui/control/wheel_latch.h"
#include "gui/controls/scroll_bar.h"
#include "gui/layout/stack.h"

/// A layout that places the contents of a window in one column. If they are taller than the screen, the
/// window is only as tall as the screen and has a scroll bar at its right edge.
class VoScrollingColumnLayout final : public VoLayoutClient {
public:
    VoScrollingColumnLayout() : VoLayoutClient(VoAxis::kVertical) {}

    /// Scrolls as little as necessary to show these pixel rows of the window. If not all of them fit into the
    /// window, shows the first ones. Returns whether the contents have moved.
    bool ScrollIntoView(VoRange pixelRows);
    /// Scrolls if the event is from the mouse wheel or from a page key. The window must call this function
    /// with events that no control has used. Returns whether the event was used.
    bool OnUnhandledEvent(const VoInputEvent& event);
    /// Returns whether an event continues scrolling with the mouse wheel. The window must not pass such an
    /// event to its controls. Otherwise scrolling would change a control that has moved under the mouse.
    ///
    /// The window must call this function with all input before its controls get it.
    bool ConsumesWheel(const VoInputEvent& event);
    /// While at least half of the control with the focus is scrolled out of sight, lets no key change it,
    /// because the user might not notice. Page keys scroll the window, and most other keys only scroll back
    /// to the control. Returns whether the event was used.
    ///
    /// The window must call this function with all input before its controls get it.
    bool ConsumesKey(const VoInputEvent& event);

    VoRect Arrange(VoControl& window, VoRect area) override;
    void ComputeSize(VoControl& window, VoLayoutRequirement& requirement, VoSizeKind kind) override;

private:
    void AddScrollBar(VoControl& window);

    VoScrollBar* scrollBar_ = nullptr; ///< owned by the window; null until it is needed
    VoRange visibleRows_;              ///< pixel rows of the window that show the contents
    int contentHeight_ = 0;            ///< height that the contents need
    VoWheelLatch wheelLatch_;
    /// The key whose press has scrolled the window in `ConsumesKey`, or 0. While the user holds the key, it
    /// only scrolls. The control with the focus doesn't get the release either, because graphs delete the
    /// selected points when the Delete key is released.
    std::uint32_t scrollingKey_ = 0;
};

/// Scrolls the control's window so that these pixel rows of the window become visible. Does nothing if the
/// window can't scroll. Returns whether the contents have moved.
bool VoScrollIntoView(const VoControl& control, VoRange pixelRows);
/// Scrolls the control's window so that the whole control becomes visible, or its top if it is too high.
/// Returns whether the contents have moved.
bool VoScrollIntoView(const VoControl& control);
