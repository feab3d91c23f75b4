#pragma once

#include "graphics/drawer.h"
#include "graphics/drawing_style.h"
#include "gui/control/enumerations.h"
#include "gui/control/input_event.h"
#include "gui/layout/axis.h"

#include <optional>

class VoBitmap;

/// A standard cursor or a custom cursor of the style. Only the window manager can interpret `custom`.
struct VoCursor {
    VoCursor(VoStdCursor cursor = VoStdCursor::kArrow) : standard(cursor) {}

    VoStdCursor standard;
    const void* custom = nullptr;
};

/// The state that a style needs to draw a control, in addition to the `VoVisualState` flags.
struct VoControlDisplayState {
    /// The marked part of the range: the part up to the value of a slider or between its two values, the
    /// thumb of a scroll bar, or the progress of a task. 0 is the start of the range, and 1 is its end.
    double markedStart = 0;
    double markedEnd = 0;
    std::optional<double> zeroPosition = {}; ///< position of the value 0 if the range contains it
    VoCheckBoxState checkState = VoCheckBoxState::kOff;
    std::optional<VoStdIcon> checkIcon = {}; ///< drawn in place of the check box
    VoColor checkColor{0xffffffff};          ///< color of `checkIcon` while the box is checked
    bool isSwitch = false;                   ///< the button stays on or off after a click
    bool isSwitched = false;                 ///< the switch is on; `kVoStatePressed` is also set
    bool isHeldDown = false;                 ///< the mouse or the Enter key holds the button down
};

/// The range of a scroll bar, in units such as lines or pixels. `position` is the first visible unit, and
/// `pageSize` the number of visible units.
struct VoScrollRange {
    int minimum = 0;
    int maximum = 0; ///< last unit, inclusive
    int position = 0;
    int pageSize = 0;
};

/// The state of a row that shows an item of a list, menu or tree.
struct VoRowState {
    VoCheckBoxState checkState = VoCheckBoxState::kOff;
    bool isEnabled = true;
    bool isSelected = false;
    bool isCurrent = false;          ///< the keyboard acts on this item
    bool isInMultiSelection = false; ///< selected together with other items
};

/// The style of the host. It determines the size of controls, the position of their parts and their
/// appearance. All controls of a window use the style of the window. Rectangles and points are in the
/// coordinates of the control unless a comment says otherwise.
class VoStyle : public VoDrawingStyle {
public:
    // Sizes. Client extents are widths and heights without the decorations of a control, such as its caption.
    // Outer extents include the decorations. The conversions between the two must be exact inverses.
    // Otherwise the size of a window would change each time it is laid out.
    virtual int ClientToOuterExtent(const VoControl& control, VoAxis axis, int extent) = 0;
    virtual int OuterToClientExtent(const VoControl& control, VoAxis axis, int extent) = 0;
    virtual VoPoint ComputeOuterSize(const VoControl& control, VoPoint clientSize) = 0;
    /// Returns the smallest client size that leaves enough space for the decorations, for example for the
    /// text of a caption.
    virtual VoPoint GetMinimalClientSize(const VoControl& control) = 0;
    virtual VoPoint GetDefaultSize(const VoControl& control) = 0;
    /// Returns the size of the collapsed control. 0 on an axis means that the size doesn't change there.
    virtual VoPoint GetCollapsedSize(const VoControl& control) = 0;
    /// Converts a width in unscaled pixels, as in XML descriptions, to pixels of the screen. 0 must stay 0.
    virtual int ScaleWidth(int width) = 0;
    virtual int ScaleHeight(int height) = 0;

    // Positions

    /// Returns the area for children inside the control's rectangle.
    virtual VoRect ComputeClientArea(const VoControl& control, const VoRect& controlRectangle) = 0;
    /// Returns the area in which the control draws its own content.
    virtual VoRect GetClientRect(const VoControl& control, const VoRect& controlRectangle) = 0;
    virtual bool IsPointOnControl(const VoControl& control, VoPoint point) = 0;
    virtual bool IsPointOnCaption(const VoControl& control, VoPoint point) = 0;
    /// Arranges the decorations, such as caption buttons. The size of the control is final at this time.
    virtual void LayoutControl(VoControl&) {}

    /// Called before the control handles an event. Returns true if the style has handled the event, for
    /// example a click on a caption button.
    virtual bool FilterEvent(VoControl&, const VoInputEvent&) { return false; }

    /// Data that a style stores about a control.
    class ControlState : public VoObject {
    public:
        virtual void ControlLaidOut(const VoControl&) {}
        /// Clips the rectangle to the visible area. Returns false if nothing remains.
        virtual bool ClipToVisibleArea(const VoControl&, VoRect& rectangle) { return !rectangle.IsEmpty(); }
        /// Returns a drawer for measuring texts and images. The caller must return it by `ReleaseDrawer`
        /// before the next paint.
        virtual VoDrawer& AcquireDrawer(const VoControl& control) = 0;
        virtual void ReleaseDrawer(const VoControl& control, VoDrawer& drawer) = 0;
        virtual void ControlHidden(const VoControl&) {}
        /// Called when the pixels of a bitmap that the control displays have changed.
        virtual void BitmapChanged(const VoBitmap&) {}
        /// Called before the control is destroyed or gets another style.
        virtual void Release(const VoControl&) {}
    };
    virtual ControlState& GetControlState(const VoControl& control) = 0;
    virtual void ReleaseControl(const VoControl&) {}

    // Drawing

    /// Draws the background, frame and caption according to the type of the control.
    virtual void DrawControl(const VoControl& control, VoDrawer& drawer) = 0;
    /// Fills the mask with the shape of the window. An empty mask means a rectangular window.
    virtual void GetWindowShape(const VoControl&, VoAlphaMask&) {}
    virtual void DrawListItemBackground(const VoControl& control, VoDrawer& drawer, const VoRect& row,
                                        const VoRowState& state) = 0;
    virtual void DrawListItemCheckBox(const VoControl& control, VoDrawer& drawer, const VoRect& box,
                                      const VoRowState& state) = 0;
    virtual void DrawTreeExpander(const VoControl& control, VoDrawer& drawer, const VoRect& box,
                                  bool isExpanded) = 0;
    /// Draws a horizontal or vertical line that connects tree items.
    virtual void DrawTreeLine(const VoControl& control, VoDrawer& drawer, VoPoint from, VoPoint to) = 0;
    virtual void DrawTab(const VoControl& control, VoDrawer& drawer, const VoRect& tab, bool isSelected) = 0;
    virtual void DrawMenuBarItem(const VoControl& control, VoDrawer& drawer, const VoRect& item,
                                 bool isSelected, bool isEnabled) = 0;
    /// `axis` is vertical for a bar between two columns, and horizontal for a bar between two rows.
    virtual void DrawSplitterBar(const VoControl& control, VoDrawer& drawer, const VoRect& bar, VoAxis axis,
                                 bool isDragged) = 0;

    // Cursors, sliders and scroll bars
    virtual VoCursor GetCursor(VoStdCursor cursor, const VoControl*, std::uint8_t /*visualState*/) {
        return cursor;
    }
    /// Returns the slider position, from 0 to 1, that belongs to a mouse position.
    virtual double GetTrackerPosition(const VoControl& tracker, int x) = 0;
    /// Returns the area in which a click lets the user type the value. It is empty if the slider has no such
    /// area.
    virtual VoRect GetTrackerRect(const VoControl& tracker) = 0;
    /// Returns the new position of a scroll bar after a mouse event. The scroll bar clamps it to its range.
    virtual int GetScrollBarPosition(const VoControl& scrollBar, const VoScrollRange& range,
                                     const VoInputEvent& event) = 0;
    virtual VoCursor GetScrollBarCursor(const VoControl&, VoPoint) { return VoStdCursor::kArrow; }
};
