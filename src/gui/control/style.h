#pragma once

#include "graphics/drawer.h"
#include "graphics/look.h"
#include "gui/control/enumerations.h"
#include "gui/control/input_event.h"
#include "gui/layout/axis.h"

#include <optional>

class VoBitmap;

/// A cursor: one of the standard ones, or a style's own, which only its window manager understands.
struct VoCursor {
    VoCursor(VoStdCursor cursor = VoStdCursor::kArrow) : standard(cursor) {}

    VoStdCursor standard;
    const void* own = nullptr;
};

/// What a style shows of a control beyond its visual state.
struct VoControlFace {
    /// The share of its range that is marked, from 0 to 1: up to a value or between two of them, the thumb of
    /// a scroll bar, what is done of a task.
    double first = 0;
    double last = 0;
    std::optional<double> zero = {}; ///< where values begin to be positive, if that is within the range
    VoCheckBoxState check = VoCheckBoxState::kOff;
    /// In place of the check box itself, in this colour while it is on.
    std::optional<VoStdIcon> checkIcon = {};
    VoColor checkColor{0xffffffff};
    bool isSwitch = false;   ///< a button that stays on or off
    bool isSwitched = false; ///< of a button, whose visual state is that of a pressed one then, too
    bool isHeld = false;     ///< by the mouse or by Enter, just now
};

/// The numbers of a scroll bar. The position is the first unit in view, the page how many are.
struct VoScrollRange {
    int minimum = 0;
    int maximum = 0; ///< the last unit
    int position = 0;
    int page = 0;
};

/// An item of a list, a menu or a tree, as its row is drawn.
struct VoRowState {
    VoCheckBoxState check = VoCheckBoxState::kOff;
    bool isEnabled = true;
    bool isSelected = false;
    bool isCurrent = false;      ///< the one that keys work on: of a list of single choices, the selected one
    bool isOneOfSeveral = false; ///< selected, as others are
};

/// The host's look: how large controls are, where their parts lie, and how they are drawn. A window's style
/// decides for all controls in it. Rectangles and points are those of the control itself unless said otherwise.
class VoStyle : public VoLook {
public:
    // Sizes. Outer and client extents turn exactly into each other, or windows never settle.
    virtual int ClientToOuterExtent(const VoControl& control, VoAxis axis, int extent) = 0;
    virtual int OuterToClientExtent(const VoControl& control, VoAxis axis, int extent) = 0;
    virtual VoPoint ComputeOuterSize(const VoControl& control, VoPoint clientSize) = 0;
    /// What the decorations need below them, such as the width of a caption.
    virtual VoPoint GetMinimalClientSize(const VoControl& control) = 0;
    virtual VoPoint GetDefaultSize(const VoControl& control) = 0;
    /// 0 on an axis keeps the control's extent there.
    virtual VoPoint GetCollapsedSize(const VoControl& control) = 0;
    /// Pixels of a description on this screen; 0 stays 0.
    virtual int ScaleWidth(int width) = 0;
    virtual int ScaleHeight(int height) = 0;

    // Places.
    /// Where children lie, within the control's rectangle.
    virtual VoRect ComputeClientArea(const VoControl& control, const VoRect& controlRectangle) = 0;
    /// Where the control's own content is drawn.
    virtual VoRect GetClientRect(const VoControl& control, const VoRect& controlRectangle) = 0;
    virtual bool IsPointOnControl(const VoControl& control, VoPoint point) = 0;
    virtual bool IsPointOnCaption(const VoControl& control, VoPoint point) = 0;
    /// Places the decorations; the size of the control is settled.
    virtual void LayoutControl(VoControl&) {}

    /// Has the first say on every event, and answers whether that is the end of it. Captions and their
    /// buttons live by this.
    virtual bool FilterEvent(VoControl&, const VoInputEvent&) { return false; }

    /// What a style keeps for a control.
    class ControlState : public VoObject {
    public:
        virtual void ControlLaidOut(const VoControl&) {}
        /// False when nothing remains of the rectangle.
        virtual bool ClipToVisibleArea(const VoControl&, VoRect& rectangle) { return !rectangle.IsEmpty(); }
        /// A drawer to measure with. It is given back before the next paint.
        virtual VoDrawer& AcquireDrawer(const VoControl& control) = 0;
        virtual void ReleaseDrawer(const VoControl& control, VoDrawer& drawer) = 0;
        virtual void ControlHidden(const VoControl&) {}
        /// The pixels of a picture that the control shows are others now.
        virtual void BitmapChanged(const VoBitmap&) {}
        /// The control ends or changes its style.
        virtual void Release(const VoControl&) {}
    };
    virtual ControlState& GetControlState(const VoControl& control) = 0;
    virtual void ReleaseControl(const VoControl&) {}

    // Drawing.
    /// Background, frame and caption by the control's type.
    virtual void DrawControl(const VoControl& control, VoDrawer& drawer) = 0;
    /// A mask that stays empty means a rectangular window.
    virtual void GetWindowShape(const VoControl&, VoAlphaMask&) {}
    virtual void DrawListItemBackground(const VoControl& control, VoDrawer& drawer, const VoRect& row,
                                        const VoRowState& state) = 0;
    virtual void DrawListItemCheckBox(const VoControl& control, VoDrawer& drawer, const VoRect& box,
                                      const VoRowState& state) = 0;
    virtual void DrawTreeExpander(const VoControl& control, VoDrawer& drawer, const VoRect& box,
                                  bool isOpen) = 0;
    /// Horizontal or vertical.
    virtual void DrawTreeLine(const VoControl& control, VoDrawer& drawer, VoPoint from, VoPoint to) = 0;
    virtual void DrawTab(const VoControl& control, VoDrawer& drawer, const VoRect& tab, bool isSelected) = 0;
    virtual void DrawMenuBarItem(const VoControl& control, VoDrawer& drawer, const VoRect& entry,
                                 bool isSelected, bool isEnabled) = 0;
    /// `axis` is that of the bar itself.
    virtual void DrawSplitterBar(const VoControl& control, VoDrawer& drawer, const VoRect& bar, VoAxis axis,
                                 bool isDragged) = 0;

    // Controls whose parts only the style knows.
    virtual VoCursor GetCursor(VoStdCursor cursor, const VoControl*, std::uint8_t /*visualState*/) {
        return cursor;
    }
    /// Position from 0 to 1 for a pointer on a tracker.
    virtual double GetTrackerPosition(const VoControl& tracker, int x) = 0;
    /// Where a click lets the value be typed; empty for nowhere.
    virtual VoRect GetTrackerRect(const VoControl& tracker) = 0;
    /// Where a press, drag or release puts a scroll bar; the bar keeps to its range.
    virtual int GetScrollBarPosition(const VoControl& scrollBar, const VoScrollRange& range,
                                     const VoInputEvent& event) = 0;
    virtual VoCursor GetScrollBarCursor(const VoControl&, VoPoint) { return VoStdCursor::kArrow; }
};
