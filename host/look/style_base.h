#pragma once

#include "graphics/bitmap.h"
#include "gui/control/control.h"
#include "gui/control/enumerations.h"
#include "host/window/desktop.h"

#include <vector>

/// A part of a caption that the user can click.
struct VoCaptionPart {
    enum class Action { kClickButton, kHelp, kCollapse, kMinimize, kMaximize, kClose };

    Action action = Action::kClickButton;
    VoRect rectangle = {};             ///< in coordinates of the control
    VoCaptionButton* button = nullptr; ///< only for `kClickButton`, otherwise null
};

/// The base class of the host's styles. It handles mouse events in captions, and provides drawers for
/// measuring text.
class VoHostStyleBase : public VoStyle {
public:
    /// Returns the clickable parts of a control's caption, from left to right.
    virtual std::vector<VoCaptionPart> GetCaptionParts(const VoControl& control) = 0;

    bool FilterEvent(VoControl& control, const VoInputEvent& event) override;
    ControlState& GetControlState(const VoControl&) override { return measuringDrawers_; }

protected:
    /// Returns the part of the control's caption that is under the mouse, or null. A pressed part stays the
    /// hovered one until the mouse button is released.
    const VoCaptionPart* GetHoveredPart(const VoControl& control) const {
        return hoveredControl_ == &control ? &hoveredPart_ : nullptr;
    }
    /// Returns whether the mouse button is held on the hovered part.
    bool IsPartPressed() const { return isPressed_; }

private:
    /// A source of drawers that only measure text and never draw.
    class MeasuringDrawers final : public ControlState {
    public:
        explicit MeasuringDrawers(VoStyle& style) : style_(style) {}
        VoDrawer& AcquireDrawer(const VoControl& control) override;
        void ReleaseDrawer(const VoControl&, VoDrawer& drawer) override { delete &drawer; }

    private:
        VoStyle& style_;
        VoBitmap emptyBitmap_;
    };

    void SetHoveredPart(VoControl* control, const VoCaptionPart& part);

    MeasuringDrawers measuringDrawers_{*this};
    VoLink<VoControl> hoveredControl_;
    VoCaptionPart hoveredPart_;
    bool isPressed_ = false;
};

inline VoAxis VoGetScrollBarAxis(const VoControl& scrollBar) {
    return scrollBar.GetControlType() == VoControlType::kHorizontalScrollBar ? VoAxis::kHorizontal
                                                                             : VoAxis::kVertical;
}

/// Returns the desktop, which is the window manager of the host.
VoHostDesktop& VoGetDesktop();

/// Maximizes a window, or restores it if it is maximized.
void VoToggleMaximized(VoControl& window);

/// Calls `resize`, which changes the size of the window. If the window has become larger, moves it back onto
/// the screen.
void VoResizeAndKeepOnScreen(VoControl& window, const std::function<void()>& resize);

/// Returns the rectangle of a caption button in the control. Returns an empty one if the style isn't derived
/// from `VoHostStyleBase`.
VoRect VoGetCaptionButtonRect(const VoControl& control, const VoCaptionButton& button);
